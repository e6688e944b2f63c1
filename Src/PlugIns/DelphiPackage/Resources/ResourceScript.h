#pragma once

#include "Runtime/Text.h"

namespace Orvane::Delphi {

// A path as a resource script names it when it is compiled in the folder. The path of a file that isn't there
// stays as it is: the compiler may know the place by its own spelling. Most compilers take "\\" for a
// backslash.
Text PathInResourceScript(TextView path, TextView folder, bool hasEscapes = true);

}  // namespace Orvane::Delphi
