#include "Core/Scripting/VBScript/Parser.h"

namespace Orvane::VBScript {

Token Parser::Take() { return std::exchange(FToken, FLexer.Next()); }

void Parser::Expect(Word word, TextView error) {
  if (!Skip(word)) Fail(error);
}

void Parser::Expect(char16_t sign, TextView error) {
  if (!Skip(sign)) Fail(error);
}

void Parser::ExpectEnd() {
  if (!IsAtEnd()) Fail(u"Expected end of statement");
}

void Parser::SkipLineEnds() {
  while (FToken.Kind == TokenKind::EndOfLine) Take();
}

Token Parser::TakeName() {
  if (FToken.Kind != TokenKind::Name) Fail(u"Expected identifier");
  return Take();
}

std::unique_ptr<Program> Parser::ReadExpression() {
  SkipLineEnds();
  FProgram->ResultLine = FToken.Line;
  FProgram->Result = ReadExpression(0);
  SkipLineEnds();
  if (FToken.Kind != TokenKind::EndOfText) Fail(u"Expected end of statement");
  return std::move(FProgram);
}

std::unique_ptr<Program> Parser::ReadProgram() {
  SkipLineEnds();
  if (Skip(Word::Option)) {
    if (!IsName(u"Explicit")) Fail(u"Expected 'Explicit'");
    Take();
    ExpectEnd();
    FProgram->IsExplicit = true;
  }
  for (SkipLineEnds(); FToken.Kind != TokenKind::EndOfText; SkipLineEnds()) {
    ReadOuterStatement();
    ExpectEnd();
  }
  return std::move(FProgram);
}

void Parser::ReadOuterStatement() {
  if (Skip(Word::Class)) return ReadClass();
  const bool hasAccess = Skip(Word::Public) || Skip(Word::Private);
  const bool isFunction = Is(Word::Function);
  if (isFunction || Is(Word::Sub)) {
    Take();
    FProgram->Procedures.push_back(ReadProcedure(isFunction));
  } else if (hasAccess && !Is(Word::Const)) {
    ReadDim();
  } else {
    ReadStatementInto(FProgram->Body);
  }
}

Name& Parser::Declare(const Token& token) {
  Name& name = FScope->Use(token.Name);
  if (name.IsDeclared) RaiseSyntax(u"Name redefined", token);
  name.IsDeclared = true;
  return name;
}

// Of two procedures of one name the later one holds.
std::shared_ptr<Procedure> Parser::ReadProcedure(bool isFunction, bool isProperty) {
  auto procedure = std::make_shared<Procedure>();
  procedure->Name = TakeName().Name;
  procedure->IsFunction = isFunction;
  FProcedure = procedure.get();
  FScope = &procedure->Names;
  if (isFunction) FScope->MakeLocal(FScope->Use(procedure->Name));
  if (Skip(u'(')) ReadParameters(*procedure);
  procedure->Body = ReadBlock();
  Expect(Word::End, u"Expected 'End'");
  if (isProperty && !IsName(u"Property")) Fail(u"Expected 'Property'");
  if (isProperty) Take();
  else if (isFunction) Expect(Word::Function, u"Expected 'Function'");
  else Expect(Word::Sub, u"Expected 'Sub'");
  FProcedure = nullptr;
  FScope = &FProgram->Names;
  return procedure;
}

void Parser::ReadParameters(Procedure& procedure) {
  if (Skip(u')')) return;
  do {
    const bool isByValue = Skip(Word::ByVal);
    if (!isByValue) Skip(Word::ByRef);
    Name& name = Declare(TakeName());
    FScope->MakeLocal(name);
    procedure.Parameters.push_back({name.Slot, isByValue});
    if (Skip(u'(')) Expect(u')', u"Expected ')'");
  } while (Skip(u','));
  Expect(u')', u"Expected ')'");
}

void Parser::ReadDim() {
  do {
    const Token token = TakeName();
    Name& name = Declare(token);
    if (FProcedure) FScope->MakeLocal(name);
    if (Skip(u'(')) ReadFixedArray(token, name, FProcedure ? FProcedure->Arrays : FProgram->Arrays);
  } while (Skip(u','));
}

void Parser::ReadFixedArray(const Token& token, Name& name, Block& into) {
  auto statement = std::make_unique<ArrayStatement>();
  statement->Line = token.Line;
  statement->Variable = MakeNode<NameExpression>(name);
  statement->Bounds = ReadArguments();
  statement->IsFixed = !statement->Bounds.empty();
  for (auto& bound : statement->Bounds)
    if (!bound || !bound->IsLiteral()) RaiseSyntax(u"Expected integer constant", token);
  into.Add(std::move(statement));
}

StatementPointer Parser::ReadReDim() {
  const bool preserves = Skip(Word::Preserve);
  Block arrays;
  do {
    auto statement = std::make_unique<ArrayStatement>();
    statement->Line = FToken.Line;
    Name& name = FScope->Use(TakeName().Name);
    name.IsSized = true;
    statement->Variable = MakeNode<NameExpression>(name);
    Expect(u'(', u"Expected '('");
    statement->Bounds = ReadArguments();
    for (auto& bound : statement->Bounds)
      if (!bound) Fail(u"Expected expression");
    if (statement->Bounds.empty()) Fail(u"Expected expression");
    statement->Preserves = preserves;
    arrays.Add(std::move(statement));
  } while (Skip(u','));
  return std::make_unique<GroupStatement>(std::move(arrays));
}

void Parser::ReadConstants() {
  do {
    Name& name = Declare(TakeName());
    Expect(u'=', u"Expected '='");
    const Token start = FToken;
    const ExpressionPointer expression = ReadExpression(0);
    auto* literal = dynamic_cast<const LiteralExpression*>(expression.get());
    if (!literal) RaiseSyntax(u"Expected literal constant", start);
    name.Is = Name::Meaning::Constant;
    name.Constant = literal->GetValue();
  } while (Skip(u','));
}

}  // namespace Orvane::VBScript
