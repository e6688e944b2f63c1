#include "Core/Utils/Strings/StringQuotes.h"

#include "Runtime/CommandLine.h"
#include "Runtime/ShellPlace.h"

namespace Orvane {
namespace {

Text QuotedWith(TextView quote, TextView s, bool onlyIfSpaces) {
  Text plain = StripQuotes(s);
  return onlyIfSpaces && plain.find(u' ') == Text::npos ? plain : Concat({quote, plain, quote});
}

}  // namespace

Text StripQuotes(TextView s) {
  bool quoted = s.size() >= 3 && (s.front() == u'"' || s.front() == u'\'') && s.back() == s.front();
  return Text(quoted ? s.substr(1, s.size() - 2) : s);
}

Text QuoteString(TextView s, bool onlyIfSpaces) { return QuotedWith(u"'", s, onlyIfSpaces); }
Text DoubleQuoteString(TextView s, bool onlyIfSpaces) { return QuotedWith(u"\"", s, onlyIfSpaces); }

Text QuotedFileName(TextView path, TFileSetQuoteType quoting) {
  if (quoting == TFileSetQuoteType::qtDouble) return AlwaysQuoted(path);
  if (quoting == TFileSetQuoteType::qtSingle) return Concat({u"'", EscapedForSingleQuotes(path), u"'"});
  return Text(path);
}

}  // namespace Orvane
