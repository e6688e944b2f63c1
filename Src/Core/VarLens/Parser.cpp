#include "Core/VarLens/Parser.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"

namespace Orvane {
namespace {

// References in arguments in references. Each takes room on the stack, and again in the value of every variable
// that leads to another.
constexpr int DeepestReference = 10;

// Behind a variable's name. A name that goes on is looked up again with each part.
constexpr int MostParts = 100;

TextView TextOfClosingToken(TTokenKind closing) {
  switch (closing) {
    case TTokenKind::tkPercent: return u"%";
    case TTokenKind::tkCloseBracket: return u"]";
    default: return u")";
  }
}

// In the order of the errors, with the token's text as argument 0 and the closing token that is missing as
// argument 1.
constexpr TextView ParserErrorPatterns[] = {
    u"Expected %% or . or ( but got \"%s\".",
    u"Expected , or ( but got \"%s\".",
    u"Expected , or ) but got \"%s\".",
    u"Expected . or %1:s but got \"%0:s\".",
    u"Expected ( but got \"%s\".",
    u"Expected ) but got \"%s\".",
    u"Expected %1:s but got \"%0:s\".",
    u"Expected Period or Percent but got \"%s\".",
    u"Expected text but got [%s]",
    u"Expected . but got \"%s\".",
    u"Empty Variable Reference.",
    u"Unclosed Variable reference.",
    u"Whitespace not allowed in variable/object/property names.",
    u"Invalid Characters(s) - \"%1:s\".",
    u"Unexpected line ending.",
    u"Unexpected escape character [%s]",
    u"NameSpace\\Variable \"%s\" does not exist!",
    u"Variable\\Object \"%s\" does not exist!",
    u"Variable \"%s\" does not exist!",
    u"Object \"%s\" does not exist!",
    u"Property \"%s\" does not exist!",
    u"References are nested too deeply.",
    u"A reference has too many parts.",
};

}  // namespace

// Keeps the resolver's state for the reference around this one.
class TVarLensParser::ReferenceScope {
public:
  explicit ReferenceScope(TVarLensParser& parser) : FParser(parser) {
    FParser.FResolver.PushState();
    FParser.FDepth++;
  }
  ~ReferenceScope() {
    FParser.FDepth--;
    FParser.FResolver.PopState();
  }

private:
  TVarLensParser& FParser;
};

Text TVarLensParser::GetErrorString(TVarLensParserErrorType error, TextView text, TextView extra) const {
  if (size_t(error) >= std::size(ParserErrorPatterns))
    throw Exception(Format(u"GetErrorString - Undefined error type [%d].", {int(error)}));
  return Format(ParserErrorPatterns[size_t(error)], {text, extra});
}

void TVarLensParser::DoParse(ParseResult& result) {
  result.AST = std::make_unique<TSourceASTNode>();
  result.AST->SetStartTextPosition(TextPosition());
  AdvanceToNext();
  while (!Expect(tkEOF) && MatchSource(*result.AST)) {}
  result.AST->SetEndTextPosition(PrevToken().GetEndPosition());
}

bool TVarLensParser::MatchSource(TSourceASTNode& source) {
  if (Expect(tkPercent) && !FOptions.IgnorePercentExpressions) return MatchPercentExpression(source);
  if (Expect(tkDollar) && !FOptions.IgnoreDollarExpressions) return MatchDollarExpression(source);
  AdvanceToNext();
  return true;
}

bool TVarLensParser::MatchPercentExpression(TVarLensASTNodeBase& parent) {
  TTextPosition start = CurrentToken().GetStartPosition();
  Token next = LookAheadToken();
  if (next.IsTokenKind(tkEOF)) {
    ReportError(EmptyVariableReference);
    return false;
  }
  AdvanceToNext();
  if (!AdvanceToNextIf(tkPercent)) return MatchReference(parent, start, tkPercent);
  parent.Add<TEscapedNode>({start, next.GetEndPosition()}, u"%");
  return true;
}

bool TVarLensParser::MatchDollarExpression(TVarLensASTNodeBase& parent) {
  TTextPosition start = CurrentToken().GetStartPosition();
  AdvanceToNext();
  bool isEscape = AdvanceToNextIf(tkDollar);
  if (!AdvanceToNextIf(tkOpenParenthesis)) {  // plain text, which has nodes only in arguments
    if (parent.IsType(TVarLensASTNodeType::Parameter))
      parent.Add<TLiteralNode>({start, PrevToken().GetEndPosition()}, isEscape ? u"$$" : u"$");
    return true;
  }
  if (!isEscape) return MatchReference(parent, start, tkCloseParenthesis);
  parent.Add<TEscapedNode>({start, PrevToken().GetEndPosition()}, u"$(");
  return true;
}

bool TVarLensParser::MatchReference(TVarLensASTNodeBase& parent, const TTextPosition& start,
                                    TTokenKind closing) {
  if (FDepth == DeepestReference) {
    ReportError(NestedTooDeeply);
    return false;
  }
  ReferenceScope scope(*this);
  bool goesOn = MatchExpression(parent, start, closing);
  if (AdvanceToNextIf(closing)) return goesOn;
  if (goesOn) ReportError(closing == tkPercent ? ExpectedPercent : ExpectedCloseParenthesis);
  return false;
}

bool TVarLensParser::MatchExpression(TVarLensASTNodeBase& parent, const TTextPosition& start,
                                     TTokenKind closing) {
  using enum TVarLensASTNodeType;
  bool expands = !AdvanceToNextIf(tkExclamation);
  if (!Expect(tkText)) return Fail(UnknownVariableOrObject, closing);

  TTokenKind next = LookAheadToken().GetTokenKind();
  TVarLensASTNodeType kind = next == tkDot ? VariableNamespace : next == closing ? VariableName : Unknown;
  Ref<TBaseDescriptor> found = FResolver.Resolve(CurrentToken().GetText(), kind);

  if (found && kind == ObjectName) {
    auto& object = parent.Add<TObjectExpressionNode>({start, {}});
    return EndReference(object, MatchObjectExpression(object, found, closing), closing);
  }
  auto& variable = parent.Add<TVariableExpressionNode>({start, {}});
  if (found && kind == VariableNamespace)
    return EndReference(variable, MatchVariableNamespaceExpression(variable, closing), closing);
  variable.SetExpandExpression(expands);
  auto descriptor = Cast<IVariableDescriptor>(found);
  return EndReference(variable, MatchVariableExpression(variable, descriptor, closing), closing);
}

bool TVarLensParser::EndReference(TVarLensASTNodeBase& reference, bool goesOn, TTokenKind closing) {
  if (!reference.GetEndTextPosition().GetIsEmpty()) return goesOn;  // it was the name of an unknown variable
  if (!goesOn) RecoverFromError(closing);
  reference.SetEndTextPosition(CurrentToken().GetEndPosition());
  reference.SetIsInvalid(HasErrors());
  return goesOn;
}

// The name may hold parentheses, as in ProgramFiles(x86); in the dollar form only balanced ones.
bool TVarLensParser::MatchVariableExpression(TVariableExpressionNode& variable,
                                             Ref<IVariableDescriptor> found, TTokenKind closing) {
  Text name(CurrentToken().GetText());
  TakeToken<TVariableNameNode>(variable);
  size_t firstPart = name.size();
  for (int open = 0; Expect(tkText) || Expect(tkOpenParenthesis) || Expect(tkCloseParenthesis);
       AdvanceToNext()) {
    if (Expect(tkOpenParenthesis)) open++;
    if (Expect(tkCloseParenthesis) && open-- == 0) {
      if (closing == tkCloseParenthesis) break;
      return Fail(ExpectedPeriodOrClosingToken, closing);
    }
    name += CurrentToken().GetText();
  }
  if (name.size() > firstPart) found = FResolver.ResolveVariable(name);
  variable.Bind(name, PrevToken().GetEndPosition(), found);

  if (Expect(tkDot)) return MatchNamespacedVariableExpression(variable, closing);
  if (!Expect(closing)) return Fail(ExpectedPeriodOrClosingToken, closing);
  return found || FailForUnknownName(variable, name);
}

bool TVarLensParser::MatchVariableNamespaceExpression(TVariableExpressionNode& variable, TTokenKind closing) {
  TakeToken<TNamespaceNode>(variable);
  if (!AdvanceToNextIf(tkDot)) return Fail(ExpectedPeriod, closing);
  if (!Expect(tkText)) return Fail(UnknownVariableOrObject, closing);
  if (!MatchVariableExpression(variable, FResolver.ResolveVariable(CurrentToken().GetText()), closing))
    return false;
  const Ref<IVariableDescriptor>& descriptor = variable.GetDescriptor();
  if (descriptor && descriptor->GetVariableScope() == TVariableScope::vtEnvironment)
    descriptor->SetUseDefault(true);
  return true;
}

// What follows a name and a dot. Each part is a method of what was found before it, or else makes the name
// longer: names of variables may hold dots.
bool TVarLensParser::MatchNamespacedVariableExpression(TVariableExpressionNode& variable,
                                                       TTokenKind closing) {
  AdvanceToNext();
  if (!Expect(tkText)) return Fail(UnknownProperty, closing);
  Text name = variable.GetNameNode()->GetName() + u".";
  bool isKnown = variable.GetDescriptor() != nullptr;
  for (int parts = 1; !Expect(closing); parts++) {
    if (parts > MostParts) return Fail(TooManyParts, closing);
    if (!Expect(tkText) && !Expect(tkDot)) return Fail(ExpectedPeriodOrClosingToken, closing);
    TextView part = CurrentToken().GetText();
    name += part;
    if (AdvanceToNextIf(tkDot)) {
      if (!Expect(tkText) && !Expect(closing)) return Fail(ExpectedText, closing);
      continue;
    }
    auto method = isKnown ? Cast<IFunctionDescriptor>(FResolver.ResolveMember(part)) : nullptr;
    if (method) {
      if (!MatchFunctionExpression(variable, method)) return false;
      continue;
    }
    AdvanceToNext();
    Ref<IVariableDescriptor> longer = FResolver.ResolveVariable(name);
    if (longer) variable.Bind(name, PrevToken().GetEndPosition(), longer);
    isKnown = longer != nullptr;
  }
  return isKnown || FailForUnknownName(variable, name);
}

bool TVarLensParser::MatchObjectExpression(TObjectExpressionNode& object, Ref<TBaseDescriptor> found,
                                           TTokenKind closing) {
  TakeToken<TObjectNameNode>(object, std::move(found));
  if (Expect(closing)) return true;
  if (!AdvanceToNextIf(tkDot)) return Fail(ExpectedPeriodOrClosingToken, closing);
  if (!Expect(tkText)) return Fail(UnknownProperty, closing);
  return MatchPropertiesAndFunctions(object, closing);
}

bool TVarLensParser::MatchPropertiesAndFunctions(TObjectExpressionNode& object, TTokenKind closing) {
  while (!Expect(closing)) {
    if (Expect(tkText)) {
      Ref<TBaseDescriptor> member = FResolver.ResolveMember(CurrentToken().GetText());
      if (!member) return Fail(UnknownProperty, closing);
      if (auto method = Cast<IFunctionDescriptor>(member)) {
        if (!MatchFunctionExpression(object, method)) return false;
      } else {
        TakeToken<TObjectPropertyNode>(object, std::move(member));
      }
    }
    if (!AdvanceToNextIf(tkDot) && !Expect(closing)) return Fail(ExpectedPeriod, closing);
  }
  return true;
}

// A call, whose arguments stand in parentheses or in square brackets; without any it needs neither.
bool TVarLensParser::MatchFunctionExpression(TVarLensASTNodeBase& parent, Ref<IFunctionDescriptor> found) {
  auto& function = TakeToken<TFunctionExpressionNode>(parent, std::move(found));
  TTokenKind opening = CurrentToken().GetTokenKind();
  if (opening != tkOpenParenthesis && opening != tkOpenBracket) return true;
  AdvanceToNext();
  AdvanceToNextIf(opening);  // a doubled one counts once
  TTokenKind closing = opening == tkOpenBracket ? tkCloseBracket : tkCloseParenthesis;
  if (!MatchFunctionExpressionParameters(function, closing)) return false;
  return AdvanceToNextIf(closing) || Fail(ExpectedClosingToken, closing);
}

bool TVarLensParser::MatchFunctionExpressionParameters(TFunctionExpressionNode& function,
                                                       TTokenKind closing) {
  EatAnyWhiteSpace();
  while (!Expect(closing) && !Expect(tkEOF)) {
    EatAnyWhiteSpace();
    auto& parameter = function.Add<TParameterNode>(CurrentToken().GetTextPositionRange());
    if (!MatchParameter(parameter, closing)) return false;
    EatAnyWhiteSpace();
    if (!AdvanceToNextIf(tkComma) && !Expect(closing)) return Fail(ExpectedCommaOrCloseParen, closing);
  }
  return true;
}

// One argument: all pieces up to a blank.
bool TVarLensParser::MatchParameter(TParameterNode& parameter, TTokenKind closing) {
  while (!Expect(tkComma) && !Expect(closing) && !Expect(tkWhiteSpace) && !Expect(tkEOF)) {
    bool goesOn = true;
    switch (CurrentToken().GetTokenKind()) {
      case tkText: TakeToken<TLiteralNode>(parameter); break;
      case tkSingleQuote:
      case tkDoubleQuote: goesOn = MatchQuotedTextExpression(parameter); break;
      case tkPercent: goesOn = MatchPercentExpression(parameter); break;
      case tkDollar: goesOn = MatchDollarExpression(parameter); break;
      default: return Fail(UnknownVariableOrObject, closing);
    }
    if (!goesOn) return false;
  }
  return true;
}

bool TVarLensParser::MatchQuotedTextExpression(TParameterNode& parameter) {
  TTokenKind quote = CurrentToken().GetTokenKind();
  AdvanceToNext();
  Text literal;
  for (; !Expect(quote) && !Expect(tkEOF); AdvanceToNext()) {
    if (Expect(tkLineEnd)) return Fail(UnexpectedLineEnding, quote);
    auto isEscapable = [=](TTokenKind next) { return next == quote || next == tkEscape; };
    if (Expect(tkEscape) && !AdvanceToNextIf(isEscapable)) return Fail(UnexpectedEscape, quote);
    literal += CurrentToken().GetText();
  }
  parameter.Add<TLiteralNode>({}, literal);
  AdvanceToNextIf(quote);
  return true;
}

void TVarLensParser::EatAnyWhiteSpace() {
  while (AdvanceToNextIf(tkWhiteSpace)) {}
}

bool TVarLensParser::Fail(TVarLensParserErrorType error, TTokenKind closing) {
  ReportError(error, TextOfClosingToken(closing));
  return RecoverFromError(closing);
}

// At the closing token. The reference stands for its bare name; with a method behind the name it is invalid.
bool TVarLensParser::FailForUnknownName(TVariableExpressionNode& variable, TextView name) {
  TTextPosition start = variable.GetNameNode()->GetStartTextPosition();
  ReportError(UnknownVariableOrObject, {start, CurrentToken().GetStartPosition()}, name);
  if (variable.GetChildNodes().back().get() == variable.GetNameNode()) {
    variable.Bind(name, PrevToken().GetEndPosition(), nullptr);
    variable.SetEndTextPosition(CurrentToken().GetEndPosition());
  }
  return false;
}

// Passes over the rest of what couldn't be read. At the end of the text there is none, and reading goes on:
// what is missing around it is reported too.
bool TVarLensParser::RecoverFromError(TTokenKind closing) {
  if (Expect(tkEOF)) return true;
  while (!Expect(closing) && !Expect(tkEOF)) AdvanceToNext();
  return false;
}

}  // namespace Orvane
