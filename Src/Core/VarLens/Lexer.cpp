#include "Core/VarLens/Lexer.h"

#include <algorithm>

namespace Orvane {
namespace {

// What a token is that begins with this character.
TTokenKind KindOfCharacter(char16_t c) {
  using enum TTokenKind;
  switch (c) {
    case u'\0': return tkEOF;
    case u'\t':
    case u' ': return tkWhiteSpace;
    case u'\r':
    case u'\n': return tkLineEnd;
    case u'!': return tkExclamation;
    case u'"': return tkDoubleQuote;
    case u'$': return tkDollar;
    case u'%': return tkPercent;
    case u'\'': return tkSingleQuote;
    case u'(': return tkOpenParenthesis;
    case u')': return tkCloseParenthesis;
    case u',': return tkComma;
    case u'.': return tkDot;
    case u'[': return tkOpenBracket;
    case u'\\': return tkEscape;
    case u']': return tkCloseBracket;
    default: return tkText;
  }
}

bool ContinuesText(char16_t c) { return KindOfCharacter(c) == TTokenKind::tkText || c == u'!'; }

}  // namespace

bool TVarLensLexer::IsWord(TextView text) {
  return !text.empty() && text[0] != u'!' && std::ranges::all_of(text, ContinuesText);
}

TToken<TTokenKind> TVarLensLexer::Next() {
  char16_t first = Reader().Read();
  TTokenKind kind = KindOfCharacter(first);
  switch (kind) {
    case TTokenKind::tkText:
      while (ContinuesText(Reader().Peek())) Reader().Read();
      return CreateToken(kind);
    case TTokenKind::tkWhiteSpace:
      while (KindOfCharacter(Reader().Peek()) == kind) Reader().Read();
      return CreateToken(kind, u" ");
    case TTokenKind::tkLineEnd:
      if (first == u'\r' && Reader().Peek() == u'\n') Reader().Read();
      return CreateToken(kind, u"CRLF");
    case TTokenKind::tkEOF: return CreateToken(kind, u"EOF");
    default: return CreateToken(kind);
  }
}

}  // namespace Orvane
