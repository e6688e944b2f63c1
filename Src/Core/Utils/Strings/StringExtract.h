#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Pieces of a text, cut at characters or words in it. What isn't found gives an empty piece; an occurrence
// that can't be, or an empty delimiter, raises.

// Both are empty too when that occurrence is the very last character.
Text StrBeforeChar(TextView s, char16_t c, int occurrence = 1);
Text StrAfterChar(TextView s, char16_t c, int occurrence = 1);
// Here a `c` at the very end doesn't count: before the last "/" of "a/b/" stands "a".
Text StrBeforeLastChar(TextView s, char16_t c);
Text StrAfterLastChar(TextView s, char16_t c);

// From behind that occurrence of `before` (0: from the start) up to that one of `after`, counted from there.
Text StrBetweenChar(TextView s, char16_t before, int beforeOccurance, char16_t after, int afterOccurance);
Text StrBetween(TextView s, TextView before, TextView after, int beforeOccurance, int afterOccurance);
Text StrBetween(TextView s, TextView before, TextView after, bool ignoreCase = false);  // the first of each

// Takes the head off `s`: at most `maxLen` characters, up to the last `c` among them if there is one.
Text SplitLongString(Text& s, char16_t c, size_t maxLen);

// The offset, from 0, at which `part` stands for the n-th time; npos when it doesn't.
size_t FindOccurrence(TextView text, TextView part, int occurrence);

}  // namespace Orvane
