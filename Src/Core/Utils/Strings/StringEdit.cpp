#include "Core/Utils/Strings/StringEdit.h"

#include <algorithm>

namespace Orvane {

Text StrEnsureFirst(TextView s, TextView prefix) {
  return StartsText(s, prefix) ? Text(s) : Concat({prefix, s});
}
Text StrEnsureLast(TextView s, TextView suffix) {
  return EndsText(s, suffix) ? Text(s) : Concat({s, suffix});
}
Text StrEnsureLastIsnt(TextView s, TextView suffix) {
  return Text(s.substr(0, EndsText(s, suffix) ? s.size() - suffix.size() : s.size()));
}

void EnsureFirstChar(Text& s, char16_t c) {
  if (!s.empty() && s.front() != c) s.insert(s.begin(), c);
}

void EnsureLastChar(Text& s, char16_t c) {
  if (!s.empty() && s.back() != c) s += c;
}

void EnsureFirstCharNot(Text& s, char16_t c) {
  size_t first = s.find_first_not_of(c);
  if (first == Text::npos) first = s.empty() ? 0 : s.size() - 1;
  s.erase(0, first);
}

void EnsureLastCharNot(Text& s, char16_t c) { s.resize(s.find_last_not_of(c) + 1); }

void AppendPrintable(Text& text, TextView line) {
  const auto isControl = [](char16_t c) {
    if (c >= u' ' && c < 0x7F) return false;  // nearly all are: what is printed passes here letter by letter
    return c != u'\t' && c < 0xA0;
  };
  const size_t length = text.size();
  text += line;
  std::replace_if(text.data() + length, text.data() + text.size(), isControl, u'?');
}

Text ToPrintable(TextView line) {
  Text printable;
  AppendPrintable(printable, line);
  return printable;
}

Text PadString(TextView s, size_t length, bool padLeft, char16_t padChar) {
  Text padding(length > s.size() ? length - s.size() : 0, padChar);
  return padLeft ? Concat({padding, s}) : Concat({s, padding});
}

}  // namespace Orvane
