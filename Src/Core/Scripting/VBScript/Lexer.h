#pragma once

#include "Core/Scripting/Interpreter.h"
#include "Core/Scripting/VBScript/Value.h"
#include "Runtime/Enumeration.h"

namespace Orvane::VBScript {

enum class Word {
  None, And, ByRef, ByVal, Call, Case, Class, Const, Dim, Do, Each, Else, ElseIf, Empty, End, Eqv, Exit, False,
  For, Function, GoTo, If, Imp, In, Is, Loop, Me, Mod, New, Next, Not, Nothing, Null, On, Option, Or, Preserve,
  Private, Public, ReDim, Resume, Select, Set, Stop, Sub, Then, To, True, Until, Wend, While, With, Xor
};
inline void Describe(EnumBuilder<Word>& e) {
  e.Members(
      u"None And ByRef ByVal Call Case Class Const Dim Do Each Else ElseIf Empty End Eqv Exit False For "
      u"Function GoTo If Imp In Is Loop Me Mod New Next Not Nothing Null On Option Or Preserve Private Public "
      u"ReDim Resume Select Set Stop Sub Then To True Until Wend While With Xor");
}

enum class TokenKind { EndOfText, EndOfLine, Name, Word, Literal, Sign };

// Signs of two characters stand as one.
inline constexpr char16_t NotEqualSign = u'≠', LessOrEqualSign = u'≤', GreaterOrEqualSign = u'≥';

struct Token {
  TokenKind Kind = TokenKind::EndOfText;
  int Line = 1, Character = 1;
  bool IsBehindBlank = false;
  VBScript::Word Word = Word::None;
  char16_t Sign = 0;
  TextView Name;  // as it is written, also of a reserved word
  Value Literal;
};

[[noreturn]] void RaiseSyntax(TextView description, const Token& where);

// Cuts a text into tokens. Blanks, comments and continued lines are passed over.
class Lexer {
public:
  // The text has to outlive the names of the tokens.
  Lexer(Memory& memory, TextView text) : FMemory(memory), FText(text) {}
  Token Next();

private:
  char16_t At(size_t offset) const { return FAt + offset < FText.size() ? FText[FAt + offset] : u'\0'; }
  void SkipBlanks(Token& token);
  bool SkipContinuation();
  void SkipLineBreak();
  size_t CountWhile(bool (*belongs)(char16_t), size_t from) const;

  void ReadName(Token& token);
  void ReadBracketedName(Token& token);
  void ReadText(Token& token);
  void ReadDate(Token& token);
  void ReadNumber(Token& token);
  void ReadBits(Token& token);
  void ReadSign(Token& token);

  Memory& FMemory;
  TextView FText;
  size_t FAt = 0, FLineStart = 0;
  int FLine = 1;
};

}  // namespace Orvane::VBScript
