#include "Core/Utils/Strings/StringExtract.h"

#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

void RequireForExtract(bool condition, std::initializer_list<TextView> message) {
  if (!condition) throw Exception(Concat(message));
}

TextView DelimiterText(const char16_t& c) { return TextView(&c, c == 0 ? 0 : 1); }

Text Between(TextView routine, TextView s, TextView before, int beforeOccurance, TextView after,
             int afterOccurance) {
  RequireForExtract(beforeOccurance >= 0, {u"BeforeOccurance for ", routine, u" can not be less than 0"});
  RequireForExtract(!before.empty(), {u"Before for ", routine, u" can not be blank"});
  RequireForExtract(afterOccurance >= 0, {u"AfterOccurance for ", routine, u" can not be less than 0"});
  RequireForExtract(!after.empty(), {u"After for ", routine, u" can not be blank"});
  if (beforeOccurance > 0) {
    size_t start = FindOccurrence(s, before, beforeOccurance);
    if (start == TextView::npos) return {};
    s.remove_prefix(start + before.size());
  }
  size_t end = FindOccurrence(s, after, afterOccurance);
  return end == TextView::npos ? Text() : Text(s.substr(0, end));
}

size_t LastButAtTheEnd(TextView s, char16_t c) { return s.substr(0, s.empty() ? 0 : s.size() - 1).rfind(c); }

}  // namespace

size_t FindOccurrence(TextView text, TextView part, int occurrence) {
  if (occurrence < 1) return TextView::npos;
  size_t at = text.find(part);
  while (--occurrence > 0 && at != TextView::npos) at = text.find(part, at + 1);
  return at;
}

Text StrBeforeChar(TextView s, char16_t c, int occurrence) {
  RequireForExtract(occurrence >= 1, {u"Occurance for StrBefore can not be less than 1"});
  RequireForExtract(c != 0, {u"Before for StrBefore can not be blank"});
  size_t at = FindOccurrence(s, TextView(&c, 1), occurrence);
  return at == TextView::npos || at + 1 == s.size() ? Text() : Text(s.substr(0, at));
}

Text StrAfterChar(TextView s, char16_t c, int occurrence) {
  RequireForExtract(occurrence >= 1, {u"Occurance for StrAfter can not be less than 1"});
  RequireForExtract(c != 0, {u"After for StrAfter can not be blank"});
  size_t at = FindOccurrence(s, TextView(&c, 1), occurrence);
  return at == TextView::npos ? Text() : Text(s.substr(at + 1));
}

Text StrBeforeLastChar(TextView s, char16_t c) {
  size_t at = LastButAtTheEnd(s, c);
  return at == TextView::npos ? Text() : Text(s.substr(0, at));
}

Text StrAfterLastChar(TextView s, char16_t c) {
  size_t at = LastButAtTheEnd(s, c);
  return at == TextView::npos ? Text() : Text(s.substr(at + 1));
}

Text StrBetweenChar(TextView s, char16_t before, int beforeOccurance, char16_t after, int afterOccurance) {
  return Between(u"StrBetweenChar", s, DelimiterText(before), beforeOccurance, DelimiterText(after),
                 afterOccurance);
}

Text StrBetween(TextView s, TextView before, TextView after, int beforeOccurance, int afterOccurance) {
  return Between(u"StrBetween", s, before, beforeOccurance, after, afterOccurance);
}

Text StrBetween(TextView s, TextView before, TextView after, bool ignoreCase) {
  auto find = ignoreCase ? PosText : Pos;
  size_t start = find(before, s, 1);
  if (start == 0) return {};
  start += before.size();
  size_t end = find(after, s, start);
  return end == 0 ? Text() : Copy(s, start, end - start);
}

Text SplitLongString(Text& s, char16_t c, size_t maxLen) {
  size_t last = TextView(s).substr(0, maxLen).rfind(c);
  Text head = s.substr(0, last == Text::npos ? maxLen : last + 1);
  s.erase(0, head.size());
  return head;
}

}  // namespace Orvane
