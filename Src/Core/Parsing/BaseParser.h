#pragma once

#include "Core/Parsing/BaseLexer.h"
#include "Core/Parsing/ParseResult.h"

#include <concepts>
#include <optional>
#include <utility>

namespace Orvane {

// The base of parsers. A parser overrides `DoParse`, which reads tokens with the helpers below and puts the
// tree into the result, and names its errors in `GetErrorString`.
template <class Lexer, class Tree, class ErrorType>
class TBaseParser {
public:
  using Kind = typename Lexer::TokenKind;
  using Token = TToken<Kind>;
  using ParseResult = TParseResult<Tree, ErrorType>;

  virtual ~TBaseParser() = default;

  ParseResult Parse(TextView text) {
    TTextReader reader(text);
    return Parse(reader);
  }
  // The whole text of the reader, wherever it stands.
  ParseResult Parse(TTextReader& reader) {
    ParseResult result;
    result.Range.StartOffset = reader.GetOffset();
    FLexer.emplace(reader);
    FCurrentToken = FPrevToken = {};
    FErrors = &result.Errors;
    FContent = reader.GetContent();
    DoParse(result);
    result.Range.EndOffset = reader.GetOffset();
    return result;
  }

protected:
  virtual void DoParse(ParseResult& result) = 0;
  // `text` is the current token as shown to users, `extra` what the error was reported with.
  virtual Text GetErrorString(ErrorType error, TextView text, TextView extra) const = 0;

  const Token& CurrentToken() const { return FCurrentToken; }
  const Token& PrevToken() const { return FPrevToken; }
  Token LookAheadToken() { return FLexer->PeekNext(); }
  Kind GetPrevTokenKind() const { return FPrevToken.GetIsNone() ? Kind::tkEOF : FPrevToken.GetTokenKind(); }
  bool Expect(Kind kind) const { return FCurrentToken.IsTokenKind(kind); }
  TTextPosition TextPosition() const { return FLexer->TextPosition(); }  // right behind the current token
  TextView SubString(int offset, int count) const { return FLexer->SubString(offset, count); }

  const Token& AdvanceToNext() {
    if (!FCurrentToken.GetIsNone()) FPrevToken = FCurrentToken;
    return FCurrentToken = FLexer->Next();
  }
  // Past the current token, if it is of that kind.
  bool AdvanceToNextIf(Kind kind) {
    if (!Expect(kind)) return false;
    AdvanceToNext();
    return true;
  }
  // To the token after the current one, if its kind passes the test.
  template <std::predicate<Kind> Test>
  bool AdvanceToNextIf(Test test) {
    if (!test(FLexer->PeekNextID())) return false;
    AdvanceToNext();
    return true;
  }

  // Until the token after the current one is of that kind; false at the end of the text.
  bool AdvanceToNext(Kind kind) {
    while (!FLexer->IsAtEnd()) {
      if (FLexer->PeekNextID() == kind) return true;
      FCurrentToken = FLexer->Next();
    }
    return false;
  }

  // Places to come back to, the last one first.
  void Push() {
    FStack.push_back(FCurrentToken);
    FLexer->Push();
  }
  void Pop() {
    if (FStack.empty()) return;
    FCurrentToken = FStack.back();
    FStack.pop_back();
    FLexer->Pop();
  }
  void Drop() {
    if (FStack.empty()) return;
    FStack.pop_back();
    FLexer->Drop();
  }

  bool HasErrors() const { return !FErrors->empty(); }
  // At the current token.
  void ReportError(ErrorType error, TextView extra = {}) {
    ReportError(error, {FCurrentToken.GetStartPosition(), TextPosition()}, FCurrentToken.ToDisplayString(),
                extra);
  }
  void ReportError(ErrorType error, const TTextPositionRange& range, TextView text, TextView extra = {}) {
    // An error that begins within the previous one is only its consequence.
    if (HasErrors() && FErrors->back().TextPositionRange.End.Offset > range.Start.Offset) return;
    const Text message = GetErrorString(error, ShownToken(text, FContent, range.GetTextRange()), extra);
    Text description =
        DescribeParseError(message, FContent, FPrevToken.GetTextRange(), FCurrentToken.GetTextRange());
    FErrors->push_back({std::move(description), range, error});
  }

  // Reports an error at a token that was read before.
  void ReportErrorAt(const Token& token, ErrorType error) {
    const Token current = std::exchange(FCurrentToken, token), previous = std::exchange(FPrevToken, {});
    ReportError(error, token.GetTextPositionRange(), token.ToDisplayString());
    FCurrentToken = current;
    FPrevToken = previous;
  }

private:
  std::optional<Lexer> FLexer;
  Token FCurrentToken;
  Token FPrevToken;
  std::vector<Token> FStack;
  TextView FContent;
  std::vector<TParseError<ErrorType>>* FErrors = nullptr;
};

}  // namespace Orvane
