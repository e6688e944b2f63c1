#pragma once

#include "Runtime/Numbers.h"

namespace Orvane {

inline bool DoesStringHaveWhitespace(TextView s) { return s.find_first_of(u"\t\n\r ") != TextView::npos; }
// One line feed at the very end doesn't count.
inline bool IsStringMultiline(TextView s) {
  return s.substr(0, s.empty() ? 0 : s.size() - 1).find(u'\n') != TextView::npos;
}

inline bool StrIsBool(TextView s) { return TryBool(s).has_value(); }
inline bool StrIsInt(TextView s) { return TryInt(s).has_value(); }
inline bool StrIsFloat(TextView s) { return TryDouble(s).has_value(); }
inline bool StrIsChr(TextView s) { return s.size() == 1; }

}  // namespace Orvane
