#include "Core/Utils/Strings/StringTokeniser.h"

#include "Runtime/Exceptions.h"

namespace Orvane {

char16_t TStringTokeniser::NextToken() {
  if (!EOL()) FPosition++;
  return Token();
}

void TStringTokeniser::CheckToken(char16_t token) {
  if (NextToken() == token) return;
  throw Exception(
      Concat({u"Expected: ", TextView(&token, 1), u" but found : ", Copy(FString, FPosition, 1)}));
}

char16_t TStringTokeniser::SkipBlanks() {
  if (Token() != u' ') return u'\0';
  while (Token() == u' ') FPosition++;
  return Token();
}

// A position of 0 is that of something not found.
Text TStringTokeniser::TakeUpTo(size_t position) {
  if (position == 0) position = FString.size() + 1;
  Text passed = Copy(FString, FPosition, position - FPosition);
  FPosition = position;
  return passed;
}

Text TStringTokeniser::SkipToTokenEx(char16_t token, bool preserveWhitespace) {
  if (Token() != token && !preserveWhitespace) SkipBlanks();
  return TakeUpTo(Pos(TextView(&token, 1), FString, FPosition));
}

Text TStringTokeniser::SkipToTokenEx(TextView tokens, bool preserveWhitespace) {
  if (EOL() || tokens.find(Token()) != TextView::npos) return {};
  if (!preserveWhitespace) SkipBlanks();
  return TakeUpTo(FString.find_first_of(tokens, FPosition) + 1);
}

Text TStringTokeniser::SkipToEOL() {
  SkipBlanks();
  return TakeUpTo(0);
}

Text TStringTokeniser::SkipToString(TextView s, bool includeStr) {
  size_t found = Pos(s, FString, FPosition);
  Text passed = TakeUpTo(found);
  if (found == 0) return {};
  FPosition += s.size();
  return includeStr ? passed.append(s) : passed;
}

}  // namespace Orvane
