#pragma once

#include "Runtime/Enumeration.h"

#include <functional>

namespace Orvane {

// To replace every occurrence as it is written, there is ReplaceAll.
void FastReplaceChar(Text& s, char16_t find, char16_t replace);
Text FastReplace(TextView s, TextView oldPattern, TextView newPattern, bool caseSensitive = false);

enum class ReplaceFlag { ReplaceAll, IgnoreCase };  // without the first, only one occurrence
// Ignoring case, this one folds all letters.
Text SuperFastStringReplace(TextView s, TextView oldPattern, TextView newPattern, TSet<ReplaceFlag> flags);

// Hands every text between a start tag and the next end tag to `replace`, which changes it; the result takes
// the place of both tags and what is between them.
Text FastTagReplace(TextView source, TextView startTag, TextView endTag,
                    const std::function<void(Text& tag)>& replace);

}  // namespace Orvane
