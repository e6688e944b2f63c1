#pragma once

#include "Core/Parsing/BaseParser.h"
#include "Core/VarLens/AST.h"
#include "Core/VarLens/Lexer.h"

namespace Orvane {

enum class TVarLensParserErrorType {
  ExpectedPercent, ExpectedCommaOrOpenParen, ExpectedCommaOrCloseParen, ExpectedPeriodOrClosingToken,
  ExpectedOpenParenthesis, ExpectedCloseParenthesis, ExpectedClosingToken,
  ExpectedPeriodOrPercentOrOpenBracket,
  ExpectedText, ExpectedPeriod, EmptyVariableReference, Unclosed, WhitespaceNotAllowed, InvalidChar,
  UnexpectedLineEnding, UnexpectedEscape, UnknownNameSpaceOrObject, UnknownVariableOrObject, UnknownVariable,
  UnknownObject, UnknownProperty, NestedTooDeeply, TooManyParts
};

// Reads a text with references, "%Name%" or "$(Name)", and asks the resolver for every name in them: what a
// name is decides how the rest of its reference is read. The first reference that can't be read ends the
// work. It is marked invalid; one that is merely the name of an unknown variable is not, but has no variable.
class TVarLensParser : public TBaseParser<TVarLensLexer, TSourceASTNode, TVarLensParserErrorType> {
public:
  explicit TVarLensParser(IObjectTypeResolver& resolver, const TVarLensParserOptions& options = {})
      : FResolver(resolver), FOptions(options) {}

protected:
  void DoParse(ParseResult& result) override;
  Text GetErrorString(TVarLensParserErrorType error, TextView text, TextView extra) const override;

private:
  using enum TTokenKind;
  using enum TVarLensParserErrorType;
  class ReferenceScope;

  // Each reads one construct that begins at the current token, and says whether reading may go on. `closing`
  // is the token that ends the reference or the call around it.
  bool MatchSource(TSourceASTNode& source);
  bool MatchPercentExpression(TVarLensASTNodeBase& parent);
  bool MatchDollarExpression(TVarLensASTNodeBase& parent);
  bool MatchReference(TVarLensASTNodeBase& parent, const TTextPosition& start, TTokenKind closing);
  bool MatchExpression(TVarLensASTNodeBase& parent, const TTextPosition& start, TTokenKind closing);
  bool MatchVariableExpression(TVariableExpressionNode& variable, Ref<IVariableDescriptor> found,
                               TTokenKind closing);
  bool MatchVariableNamespaceExpression(TVariableExpressionNode& variable, TTokenKind closing);
  bool MatchNamespacedVariableExpression(TVariableExpressionNode& variable, TTokenKind closing);
  bool MatchObjectExpression(TObjectExpressionNode& object, Ref<TBaseDescriptor> found, TTokenKind closing);
  bool MatchPropertiesAndFunctions(TObjectExpressionNode& object, TTokenKind closing);
  bool MatchFunctionExpression(TVarLensASTNodeBase& parent, Ref<IFunctionDescriptor> found);
  bool MatchFunctionExpressionParameters(TFunctionExpressionNode& function, TTokenKind closing);
  bool MatchParameter(TParameterNode& parameter, TTokenKind closing);
  bool MatchQuotedTextExpression(TParameterNode& parameter);
  void EatAnyWhiteSpace();
  // Makes a node of the current token and goes on to the next one.
  template <class Node, class... Arguments>
  Node& TakeToken(TVarLensASTNodeBase& parent, Arguments&&... arguments) {
    auto& node = parent.Add<Node>(CurrentToken().GetTextPositionRange(), CurrentToken().GetText(),
                                  std::forward<Arguments>(arguments)...);
    AdvanceToNext();
    return node;
  }

  bool EndReference(TVarLensASTNodeBase& reference, bool goesOn, TTokenKind closing);
  bool Fail(TVarLensParserErrorType error, TTokenKind closing);
  bool FailForUnknownName(TVariableExpressionNode& variable, TextView name);
  bool RecoverFromError(TTokenKind closing);

  IObjectTypeResolver& FResolver;
  TVarLensParserOptions FOptions;
  int FDepth = 0;
};

}  // namespace Orvane
