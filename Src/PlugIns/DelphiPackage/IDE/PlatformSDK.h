#pragma once

#include "Runtime/Text.h"

namespace Orvane::Delphi {

// The system files that programs for another platform are compiled with, as the IDE describes them in a file.
// The paths may hold references such as $(SDKROOT).
struct TPlatformSDK {
  static TPlatformSDK LoadFromFile(const Text& fileName);  // raises unless it has a name and a root
  Text Name, SystemRoot, LibPaths, FrameworkPaths;
};

}  // namespace Orvane::Delphi
