#include "Core/Scripting/VBScript/Lexer.h"

#include "Core/Scripting/WrittenDate.h"
#include "Runtime/NameMap.h"
#include "Runtime/Numbers.h"

namespace Orvane::VBScript {
namespace {

Word FindWord(TextView name) {
  static const auto words = [] {
    NameMap<Word> map;
    const EnumInfo& info = EnumInfo::Of<Word>();
    for (int i = int(Word::None) + 1; i < info.Count(); i++) map[info.NameOf(i)] = Word(i);
    return map;
  }();
  auto found = words.find(name);
  return found == words.end() ? Word::None : found->second;
}

bool IsBlankOrTab(char16_t c) { return c == u' ' || c == u'\t' || c == 0xA0 || c == 0xFEFF; }
bool IsLineBreak(char16_t c) { return c == u'\r' || c == u'\n'; }
bool IsInLine(char16_t c) { return !IsLineBreak(c); }
bool IsLetter(char16_t c) { return (LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z') || c > 0xBF; }
bool IsNameCharacter(char16_t c) { return IsLetter(c) || IsDigit(c) || c == u'_'; }
bool IsDecimal(char16_t c) { return IsDigit(c); }
bool IsHexDigit(char16_t c) { return IsDigit(c) || (LowerAscii(c) >= u'a' && LowerAscii(c) <= u'f'); }

}  // namespace

void RaiseSyntax(TextView description, const Token& where) {
  throw EScriptError(u"VBScript compilation error", description, where.Line, where.Character);
}

size_t Lexer::CountWhile(bool (*belongs)(char16_t), size_t from) const {
  size_t end = FAt + from;
  while (end < FText.size() && belongs(FText[end])) end++;
  return end - FAt;
}

void Lexer::SkipLineBreak() {
  FAt += At(0) == u'\r' && At(1) == u'\n' ? 2 : 1;
  FLine++;
  FLineStart = FAt;
}

bool Lexer::SkipContinuation() {
  size_t end = CountWhile(IsBlankOrTab, 1);
  if (At(0) != u'_' || !IsLineBreak(At(end))) return false;
  FAt += end;
  SkipLineBreak();
  return true;
}

void Lexer::SkipBlanks(Token& token) {
  const size_t start = FAt;
  do FAt += CountWhile(IsBlankOrTab, 0);
  while (SkipContinuation());
  if (At(0) == u'\'') FAt += CountWhile(IsInLine, 0);
  token.IsBehindBlank = FAt > start;
  token.Line = FLine;
  token.Character = int(FAt - FLineStart) + 1;
}

Token Lexer::Next() {
  Token token;
  SkipBlanks(token);
  const char16_t c = At(0);
  if (FAt >= FText.size()) return token;
  if (IsLineBreak(c) || c == u':') {
    token.Kind = TokenKind::EndOfLine;
    token.Sign = c;
    if (c == u':') FAt++;
    else SkipLineBreak();
  } else if (IsLetter(c)) {
    ReadName(token);
    if (token.Kind == TokenKind::Name && SameText(token.Name, u"Rem")) {
      FAt += CountWhile(IsInLine, 0);
      return Next();
    }
  } else if (c == u'[') ReadBracketedName(token);
  else if (c == u'"') ReadText(token);
  else if (c == u'#') ReadDate(token);
  else if (IsDigit(c) || (c == u'.' && IsDigit(At(1)))) ReadNumber(token);
  else if (c == u'&' && (LowerAscii(At(1)) == u'h' || LowerAscii(At(1)) == u'o')) ReadBits(token);
  else ReadSign(token);
  return token;
}

void Lexer::ReadName(Token& token) {
  const size_t length = CountWhile(IsNameCharacter, 0);
  token.Name = FText.substr(FAt, length);
  FAt += length;
  if (length > 255) RaiseSyntax(u"Identifier too long", token);
  token.Word = FindWord(token.Name);
  token.Kind = token.Word == Word::None ? TokenKind::Name : TokenKind::Word;
}

void Lexer::ReadBracketedName(Token& token) {
  const size_t length = CountWhile([](char16_t c) { return c != u']' && IsInLine(c); }, 0);
  if (At(length) != u']') RaiseSyntax(u"Expected ']'", token);
  token.Kind = TokenKind::Name;
  token.Name = FText.substr(FAt + 1, length - 1);
  FAt += length + 1;
}

void Lexer::ReadText(Token& token) {
  Text text;
  do {
    const size_t length = CountWhile([](char16_t c) { return c != u'"' && IsInLine(c); }, 1);
    if (At(length) != u'"') RaiseSyntax(u"Unterminated string constant", token);
    text += FText.substr(FAt + 1, length - 1);
    FAt += length + 1;
    if (At(0) == u'"') text += u'"';  // two of them within a text mean one
  } while (At(0) == u'"');
  token.Kind = TokenKind::Literal;
  token.Literal = Value(FMemory, std::move(text));
}

void Lexer::ReadDate(Token& token) {
  const size_t length = CountWhile([](char16_t c) { return c != u'#' && IsInLine(c); }, 1);
  auto date = At(length) == u'#' ? TryWrittenDate(FText.substr(FAt + 1, length - 1)) : std::nullopt;
  if (!date) RaiseSyntax(u"Syntax error", token);
  FAt += length + 1;
  token.Kind = TokenKind::Literal;
  token.Literal = Value::Date(*date);
}

void Lexer::ReadNumber(Token& token) {
  size_t length = CountWhile(IsDecimal, 0);
  if (At(length) == u'.') length = CountWhile(IsDecimal, length + 1);
  if (LowerAscii(At(length)) == u'e') {
    const size_t sign = At(length + 1) == u'-' || At(length + 1) == u'+';
    length = CountWhile(IsDecimal, length + 1 + sign);
  }
  TextView digits = FText.substr(FAt, length);
  auto number = TryDouble(digits);
  if (!number || IsNameCharacter(At(length))) RaiseSyntax(u"Invalid number", token);
  FAt += length;
  auto whole = TryInt32(digits);
  token.Kind = TokenKind::Literal;
  token.Literal = whole ? Value::Whole(*whole) : Value::Number(*number);
}

// &HFFFF is -1, as 16 bits have it; &HFFFF& has 32 bits. In `a&header` the sign only joins.
void Lexer::ReadBits(Token& token) {
  const bool isHex = LowerAscii(At(1)) == u'h';
  const size_t end = CountWhile(IsHexDigit, 2);
  if (end == 2 || IsNameCharacter(At(end))) return ReadSign(token);
  uint64_t bits = 0;
  for (size_t i = 2; i < end && bits <= UINT32_MAX; i++) {
    const char16_t digit = LowerAscii(At(i));
    if (!isHex && digit > u'7') RaiseSyntax(u"Invalid number", token);
    bits = bits * (isHex ? 16 : 8) + uint64_t(digit > u'9' ? digit - u'a' + 10 : digit - u'0');
  }
  if (bits > UINT32_MAX) RaiseSyntax(u"Invalid number", token);
  const bool isLong = At(end) == u'&' || bits > UINT16_MAX;
  FAt += end + (At(end) == u'&');
  token.Kind = TokenKind::Literal;
  token.Literal = isLong ? Value::Whole(int32_t(bits), Type::Long) : Value::Whole(int16_t(bits));
}

void Lexer::ReadSign(Token& token) {
  static constexpr TextView signs = u"()+-*/\\^&=<>.,";
  const char16_t c = At(0), next = At(1);
  if (signs.find(c) == TextView::npos) RaiseSyntax(u"Invalid character", token);
  token.Kind = TokenKind::Sign;
  token.Sign = c;
  if (c == u'<' && next == u'>') token.Sign = NotEqualSign;
  if ((c == u'<' && next == u'=') || (c == u'=' && next == u'<')) token.Sign = LessOrEqualSign;
  if ((c == u'>' && next == u'=') || (c == u'=' && next == u'>')) token.Sign = GreaterOrEqualSign;
  FAt += token.Sign == c ? 1 : 2;
}

}  // namespace Orvane::VBScript
