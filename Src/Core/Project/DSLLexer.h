#pragma once

#include "Core/Parsing/BaseLexer.h"

namespace Orvane {

// The tokens of the project text format: lines of names, values and keywords, and embedded scripts.
enum class TDSLTokenKind {
  tkProject, tkEquals, tkText, tkQuotedText, tkBegin, tkBeginScript, tkEnd, tkEndScript, tkWhiteSpace,
  tkLineEnd, tkGreaterThan, tkPlus, tkEOF
};

// What a word is: one of the keywords, in any case, or text.
TDSLTokenKind GetKeyword(TextView word, bool allowProject);

// A value as it stands in a file. Escaping doesn't touch white space: a value with blanks needs quotes too.
Text EscapeString(TextView value);
Text UnEscapeString(TextView text);

// Cuts a project text into tokens. The text of a quoted token is what is between the quotes, still escaped;
// "project" is a keyword only as the first word. A character 0 ends the text.
class TDSLLexer final : public TBaseLexer<TDSLTokenKind> {
public:
  using TBaseLexer::TBaseLexer;

  TToken<TDSLTokenKind> Next() override;
  TToken<TDSLTokenKind> PeekNext() override;

  // The lines up to the one that begins with "endscript", without the blanks before the column `indent`.
  Text ReadScript(int indent);

private:
  // These read the characters of one token.
  TDSLTokenKind Read();
  TDSLTokenKind ReadLineEnd();
  TDSLTokenKind ReadWord();
  TDSLTokenKind ReadQuotedText();  // without the closing quote
  template <class Test> TextView ReadWhile(Test test);
  void SkipQuote();

  bool FReadingScript = false;  // a quote is a character like others then
};

}  // namespace Orvane
