#include "Core/Utils/Strings/StringReplace.h"

#include "Runtime/Exceptions.h"

#include <algorithm>

namespace Orvane {
namespace {

// Looks for `part` in `folded`, which is `text` in another case, and so has the same positions.
Text ReplaceFolded(TextView text, TextView folded, TextView part, TextView by, bool all) {
  Text out;
  size_t from = 1;
  for (size_t at; (at = Pos(part, folded, from)) != 0;) {
    out.append(text, from - 1, at - from).append(by);
    from = at + part.size();
    if (!all) break;
  }
  out.append(text, from - 1);
  return out;
}

}  // namespace

void FastReplaceChar(Text& s, char16_t find, char16_t replace) { std::ranges::replace(s, find, replace); }

Text FastReplace(TextView s, TextView oldPattern, TextView newPattern, bool caseSensitive) {
  if (caseSensitive) return ReplaceAll(s, oldPattern, newPattern);
  return ReplaceFolded(s, UpperAscii(s), UpperAscii(oldPattern), newPattern, true);
}

Text SuperFastStringReplace(TextView s, TextView oldPattern, TextView newPattern, TSet<ReplaceFlag> flags) {
  bool all = flags.Contains(ReplaceFlag::ReplaceAll);
  Text upper = flags.Contains(ReplaceFlag::IgnoreCase) ? UpperCase(oldPattern) : Text(oldPattern);
  bool hasLetters = flags.Contains(ReplaceFlag::IgnoreCase) && upper != LowerCase(oldPattern);
  return hasLetters ? ReplaceFolded(s, UpperCase(s), upper, newPattern, all)
                    : ReplaceFolded(s, s, oldPattern, newPattern, all);
}

Text FastTagReplace(TextView source, TextView startTag, TextView endTag,
                    const std::function<void(Text&)>& replace) {
  Assert(replace != nullptr, u"Assertion failure");
  Text out;
  size_t from = 1;
  while (size_t start = Pos(startTag, source, from)) {
    size_t inside = start + startTag.size();
    size_t end = Pos(endTag, source, inside);
    if (end == 0) break;
    Text tag = Copy(source, inside, end - inside);
    replace(tag);
    out.append(source, from - 1, start - from).append(tag);
    from = end + endTag.size();
  }
  out.append(source, from - 1);
  return out;
}

}  // namespace Orvane
