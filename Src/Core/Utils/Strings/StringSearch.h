#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Where something stands in a text, and how often. "NoCase" folds A to Z.
inline size_t FastPos(TextView source, TextView find, size_t startPos = 1) {
  return Pos(find, source, startPos);
}
inline size_t FastPosNoCase(TextView source, TextView find, size_t startPos = 1) {
  return PosText(find, source, startPos);
}
// The last one at or after `startPos`.
size_t FastPosBack(TextView source, TextView find, size_t startPos = 1);
size_t SmartPos(TextView searchString, TextView sourceString, bool caseSensitive = true, size_t startPos = 1,
                bool forwardSearch = true);
// The first of the three.
size_t FastCharPos3(TextView s, char16_t c1, char16_t c2, char16_t c3, size_t startPos = 1);

int StrCountSubStr(TextView s, TextView sub);
int StrOccurencesChar(TextView s, char16_t c);
int StrPosChar(TextView s, char16_t c, int occurrence);  // the position behind it; -1 when there are fewer

}  // namespace Orvane
