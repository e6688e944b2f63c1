#pragma once

#include "Runtime/RegularExpression.h"

namespace Orvane {

// What a pattern for whole words, which begins with "(*UCP)", has at the start or at the end of this text: a word
// ends where its letters do. Where the text has another sign there, such as "-Wall" or "C++", anything may stand
// beside it.
inline TextView EdgeOfWord(TextView text, bool isStart, bool hasWildcards) {
  const TextView letter = hasWildcards ? u"[\\w*?]" : u"\\w";
  const Text pattern = isStart ? Concat({u"(*UCP)\\A", letter}) : Concat({u"(*UCP)", letter, u"\\z"});
  return RegEx::IsMatch(text, pattern) ? u"\\b" : u"";
}

}  // namespace Orvane
