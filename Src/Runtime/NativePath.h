#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// A path is text in which "/" and "\" both separate. Only here, at the edge to the operating system, does it
// become native.
Bytes ToNativePath(TextView path);

}  // namespace Orvane
