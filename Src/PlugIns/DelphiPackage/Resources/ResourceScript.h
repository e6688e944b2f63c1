#pragma once

#include "Runtime/Text.h"

namespace Orvane::Delphi {

// A path as a resource script names it, which is compiled in the folder. Where no such file is there, the compiler may
// know the place by its own spelling: that stays. Most compilers take "\\" for a backslash.
Text PathInResourceScript(TextView path, TextView folder, bool hasEscapes = true);

}  // namespace Orvane::Delphi
