#pragma once

#include "Core/Parsing/BaseLexer.h"

namespace Orvane {

enum class TTokenKind {
  tkText, tkSingleQuote, tkDoubleQuote, tkPercent, tkDollar, tkOpenBracket, tkCloseBracket, tkOpenParenthesis,
  tkCloseParenthesis, tkDot, tkComma, tkExclamation, tkEscape, tkWhiteSpace, tkLineEnd, tkEOF
};

// Cuts a text that may hold references. It never fails: every character is part of a token.
class TVarLensLexer : public TBaseLexer<TTokenKind> {
public:
  using TBaseLexer::TBaseLexer;
  static bool IsWord(TextView text);  // one token, as names are
  TToken<TTokenKind> Next() override;
};

}  // namespace Orvane
