#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// A cursor over a text, for parsers written by hand. Every character is an ordinary one, quotes too. Behind
// the end stands the null character.
class TStringTokeniser {
public:
  explicit TStringTokeniser(TextView text = {}) : FString(text) {}
  const Text& GetTheString() const { return FString; }
  void SetTheString(TextView text) { *this = TStringTokeniser(text); }

  void Reset() { FPosition = 1; }
  size_t GetPosition() const { return FPosition; }  // from 1
  bool EOL() const { return FPosition > FString.size(); }
  Text RemainingString() const { return Copy(FString, FPosition); }

  char16_t Token() const { return At(FPosition); }
  char16_t PeekNextToken() const { return At(FPosition + 1); }
  char16_t NextToken();
  void CheckToken(char16_t token);  // moves on, and raises unless it stands there
  char16_t SkipBlanks();            // spaces alone; where it stopped, or null when there were none

  // These return what they pass over. Behind "to a token" the cursor stands on it; when there is none, the
  // rest of the text is passed over. Blanks at the front are left out, unless they are to be preserved.
  Text SkipToToken(char16_t token) { return SkipToTokenEx(token, false); }
  Text SkipToTokenEx(char16_t token, bool preserveWhitespace);
  // Any of several. A token that follows blanks is passed over as well.
  Text SkipToToken(TextView tokens) { return SkipToTokenEx(tokens, false); }
  Text SkipToTokenEx(TextView tokens, bool preserveWhitespace);
  Text SkipToEOL();
  // Up to a word, or with it; the cursor then stands behind the word. Empty when there is none.
  Text SkipToString(TextView s, bool includeStr);

private:
  char16_t At(size_t position) const { return position <= FString.size() ? FString[position - 1] : u'\0'; }
  Text TakeUpTo(size_t position);

  Text FString;
  size_t FPosition = 1;
};

inline TStringTokeniser CreateStringTokeniser(TextView text) { return TStringTokeniser(text); }

}  // namespace Orvane
