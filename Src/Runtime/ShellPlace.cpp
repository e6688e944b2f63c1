#include "Runtime/ShellPlace.h"

#include <algorithm>
#include <utility>

namespace Orvane {
namespace {

// In place of what ends them: the texts behind "<<END", in which the shell expands "$", and behind "<<'END'".
constexpr char16_t Document = u'<', PlainDocument = u'-';

bool IsIn(char16_t c, TextView signs) { return signs.find(c) != TextView::npos; }

}  // namespace

bool IsPlainWord(TextView text) {
  return std::ranges::none_of(text, [](char16_t c) { return IsIn(c, ShellSigns) || IsIn(c, u" \t\r\n"); });
}

Text WithBackslashes(TextView text, TextView signs) {
  Text escaped;
  for (char16_t c : text) {
    if (IsIn(c, signs)) escaped += u'\\';
    escaped += c;
  }
  return escaped;
}

TShellPlace::TShellPlace(TextView start) {
  for (size_t i = 0; i < start.size(); i++) {
    const char16_t c = start[i], end = FOpen.empty() ? u'\0' : FOpen.back();
    const bool isBetweenWords = i == 0 || IsIn(start[i - 1], u" \t\r\n;&|(");
    if (end == u'\'' && c != end) continue;
    if (c == u'\\' && end != u'\'') i++;
    else if (c == end) FOpen.pop_back();
    else if (c == u'"' || c == u'`') FOpen += c;
    else if (start.substr(i).starts_with(u"$(")) FOpen += u')', i++;
    else if (end == u'"') continue;
    else if (c == u'\'') FOpen += c;
    else if (c == u'(') FOpen += u')';
    else if (c == u'#' && isBetweenWords) i = std::min(start.find(u'\n', i), start.size()) - 1;
    else if (start.substr(i).starts_with(u"<<") && !FOpen.ends_with(u"))"))
      i = ReadEndOfDocument(start, i + 2) - 1;
    else if (c == u'\n' && !FEndOfDocument.empty()) i = ReadDocument(start, i + 1) - 1;
  }
}

size_t TShellPlace::ReadEndOfDocument(TextView start, size_t at) {
  if (start.substr(at).starts_with(u'<')) return at + 1;  // "<<<" has its text behind it
  at = std::min(start.find_first_not_of(u"- \t", at), start.size());
  const size_t end = std::min(start.find_first_of(u" \t\r\n;&|()<>", at), start.size());
  FEndOfDocument = Text(start.substr(at, end - at));
  FIsDocumentPlain = std::erase_if(FEndOfDocument, [](char16_t c) { return IsIn(c, u"'\"\\"); }) > 0;
  return end;
}

size_t TShellPlace::ReadDocument(TextView start, size_t at) {
  const Text last = std::exchange(FEndOfDocument, {});
  while (at < start.size()) {
    const size_t end = start.find(u'\n', at);
    if (end == TextView::npos) break;
    if (Trim(start.substr(at, end - at)) == last) return end;
    at = end + 1;
  }
  FOpen += FIsDocumentPlain ? PlainDocument : Document;
  return start.size();
}

bool TShellPlace::IsQuoted() const { return !FOpen.empty() && !IsIn(FOpen.back(), u")`"); }

Text TShellPlace::Fit(TextView value) const {
  const char16_t end = FOpen.empty() ? u'\0' : FOpen.back();
  Text fitted(value);
  if (end == u'"') fitted = WithBackslashes(value, u"\\$`\"");
  else if (end == Document) fitted = WithBackslashes(value, u"\\$`");
  else if (end == u'\'') fitted = EscapedForSingleQuotes(value);
  else if (end != PlainDocument && !IsPlainWord(value)) fitted = Concat({u"'", EscapedForSingleQuotes(value), u"'"});
  // Between backquotes, the shell takes backslashes out before it reads the command.
  for (size_t i = FOpen.size(); i-- > 0;)
    if (FOpen[i] == u'`') fitted = WithBackslashes(fitted, i > 0 && FOpen[i - 1] == u'"' ? u"\\$`\"" : u"\\$`");
  return fitted;
}

}  // namespace Orvane
