#include "Core/Utils/Strings/StringSearch.h"

#include "Core/Utils/Strings/StringExtract.h"
#include "Runtime/Exceptions.h"

#include <algorithm>

namespace Orvane {

size_t FastPosBack(TextView source, TextView find, size_t startPos) {
  if (find.empty()) return 0;
  size_t position = source.rfind(find) + 1;
  return position >= startPos ? position : 0;
}

size_t SmartPos(TextView searchString, TextView sourceString, bool caseSensitive, size_t startPos,
                bool forwardSearch) {
  auto find = forwardSearch ? FastPos : FastPosBack;
  if (caseSensitive) return find(sourceString, searchString, startPos);
  return find(UpperAscii(sourceString), UpperAscii(searchString), startPos);
}

size_t FastCharPos3(TextView s, char16_t c1, char16_t c2, char16_t c3, size_t startPos) {
  const char16_t wanted[] = {c1, c2, c3};
  return s.find_first_of(TextView(wanted, 3), startPos > 0 ? startPos - 1 : 0) + 1;
}

int StrCountSubStr(TextView s, TextView sub) {
  int count = 0;
  for (size_t at = 1; (at = Pos(sub, s, at)) != 0; at += sub.size()) count++;
  return count;
}

int StrOccurencesChar(TextView s, char16_t c) { return int(std::ranges::count(s, c)); }

int StrPosChar(TextView s, char16_t c, int occurrence) {
  if (occurrence < 1) throw Exception(u"Occurance for StrOccurancePos can not be less than 1");
  if (c == 0) throw Exception(u"Char for StrOccurance can not be blank");
  size_t at = FindOccurrence(s, TextView(&c, 1), occurrence);
  return at == TextView::npos ? -1 : int(at) + 2;
}

}  // namespace Orvane
