#pragma once

#include "Runtime/Text.h"

namespace Orvane {

struct TUnicodeUtils {
  // "ANSI - Latin I" for 1252, "unknown" for one that nobody knows; 0 is the system's own ANSI code page.
  static Text CodePageToString(int codePage);
  static std::vector<int> GetCodePages();  // all that have a name
};

}  // namespace Orvane
