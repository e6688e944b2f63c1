#include "Core/Scripting/VBScript/Nesting.h"
#include "Core/Scripting/VBScript/Parser.h"

namespace Orvane::VBScript {
namespace {

// Operators of a higher level hold their operands tighter. Not and the sign of a number stand between.
constexpr int ComparisonLevel = 6, SignLevel = 12, PowerLevel = 13;

struct OperatorEntry {
  Word AsWord;
  char16_t Sign;
  Operator Operation;
  int Level;
};

constexpr OperatorEntry Operators[] = {{Word::Imp, 0, Operator::Implies, 1},
                                       {Word::Eqv, 0, Operator::Equivalent, 2},
                                       {Word::Xor, 0, Operator::Xor, 3},
                                       {Word::Or, 0, Operator::Or, 4},
                                       {Word::And, 0, Operator::And, 5},
                                       {Word::Is, 0, Operator::Is, ComparisonLevel},
                                       {Word::None, u'=', Operator::Equal, ComparisonLevel},
                                       {Word::None, NotEqualSign, Operator::NotEqual, ComparisonLevel},
                                       {Word::None, u'<', Operator::Less, ComparisonLevel},
                                       {Word::None, u'>', Operator::Greater, ComparisonLevel},
                                       {Word::None, LessOrEqualSign, Operator::LessOrEqual, ComparisonLevel},
                                       {Word::None, GreaterOrEqualSign, Operator::GreaterOrEqual, ComparisonLevel},
                                       {Word::None, u'&', Operator::Concatenate, 7},
                                       {Word::None, u'+', Operator::Add, 8},
                                       {Word::None, u'-', Operator::Subtract, 8},
                                       {Word::Mod, 0, Operator::Modulo, 9},
                                       {Word::None, u'\\', Operator::DivideWhole, 10},
                                       {Word::None, u'*', Operator::Multiply, 11},
                                       {Word::None, u'/', Operator::Divide, 11},
                                       {Word::None, u'^', Operator::Power, PowerLevel}};

const OperatorEntry* FindOperator(const Token& token) {
  if (token.Kind != TokenKind::Sign && token.Kind != TokenKind::Word) return nullptr;
  for (auto& entry : Operators)
    if (entry.AsWord == token.Word && entry.Sign == token.Sign) return &entry;
  return nullptr;
}

}  // namespace

// Trees are walked by functions that call each other.
ExpressionPointer Parser::Checked(ExpressionPointer expression) const {
  constexpr int highest = 400;
  if (expression->Height > highest) Fail(u"The expression is too long");
  return expression;
}

ExpressionPointer Parser::ReadExpression(int level) {
  const Nesting nesting(FDepth, FToken);
  return ReadRest(ReadOperand(), level);
}

ExpressionPointer Parser::ReadRest(ExpressionPointer left, int level) {
  for (const OperatorEntry* entry; (entry = FindOperator(FToken)) && entry->Level >= level;) {
    Take();
    left = Combine(entry->Operation, std::move(left), ReadExpression(entry->Level + 1));
  }
  return left;
}

ExpressionPointer Parser::Combine(Operator operation, ExpressionPointer left, ExpressionPointer right) {
  if (operation != Operator::Concatenate)
    return MakeNode<BinaryExpression>(operation, std::move(left), std::move(right));
  if (!dynamic_cast<JoinExpression*>(left.get())) left = MakeNode<JoinExpression>(std::move(left));
  static_cast<JoinExpression&>(*left).Add(std::move(right));
  return Checked(std::move(left));
}

ExpressionPointer Parser::ReadOperand() {
  if (Skip(Word::Not)) return MakeNode<UnaryExpression>(Not, ReadExpression(ComparisonLevel));
  if (Skip(u'+')) return ReadExpression(SignLevel);
  if (!Skip(u'-')) return ReadSuffixes(ReadPrimary(), false);
  ExpressionPointer operand = ReadExpression(SignLevel);
  auto* literal = dynamic_cast<LiteralExpression*>(operand.get());
  if (literal && literal->GetValue().IsNumber()) return MakeNode<LiteralExpression>(Negate(literal->GetValue()));
  return MakeNode<UnaryExpression>(Negate, std::move(operand));
}

ExpressionPointer Parser::ReadPrimary() {
  if (FToken.Kind == TokenKind::Name) return ReadName();
  if (Is(u'(')) return ReadInParentheses();
  if (Is(u'.') && !FWithObjects.empty()) return ReadMember(MakeNode<NameExpression>(*FWithObjects.back()));
  if (Skip(Word::New)) return MakeNode<NewExpression>(TakeName().Name);
  if (FClass && Skip(Word::Me)) return MakeNode<SelfExpression>();
  if (FToken.Kind == TokenKind::Literal) return MakeNode<LiteralExpression>(Take().Literal);
  const Token token = FToken;
  if (Skip(Word::True) || Skip(Word::False)) return MakeNode<LiteralExpression>(Value(token.Word == Word::True));
  if (Skip(Word::Null)) return MakeNode<LiteralExpression>(Value::Null());
  if (Skip(Word::Empty)) return MakeNode<LiteralExpression>(Value());
  if (Skip(Word::Nothing)) return MakeNode<LiteralExpression>(Value::Nothing());
  Fail(u"Expected expression");
}

// A function's name is its result within it, and the function itself before parentheses.
ExpressionPointer Parser::ReadName() {
  const Token token = TakeName();
  const bool isOwn = FProcedure && FProcedure->IsFunction && SameText(token.Name, FProcedure->Name);
  return MakeNode<NameExpression>(isOwn && Is(u'(') ? FScope->Add(token.Name) : FScope->Use(token.Name));
}

ExpressionPointer Parser::ReadInParentheses() {
  Take();
  ExpressionPointer inner = ReadExpression(0);
  Expect(u')', u"Expected ')'");
  const bool isVariable = dynamic_cast<NameExpression*>(inner.get()) || dynamic_cast<CallExpression*>(inner.get());
  return isVariable ? MakeNode<ValueExpression>(std::move(inner)) : std::move(inner);
}

ExpressionPointer Parser::ReadMember(ExpressionPointer object) {
  Take();
  if (FToken.Name.empty()) Fail(u"Expected identifier");
  return MakeNode<MemberExpression>(std::move(object), Take().Name);
}

// In a statement `Foo .Bar` hands a member of the With object to Foo.
ExpressionPointer Parser::ReadSuffixes(ExpressionPointer expression, bool isStatement) {
  for (;;) {
    const bool isArgument = isStatement && FToken.IsBehindBlank && !FWithObjects.empty();
    if (Is(u'.') && !isArgument) expression = ReadMember(std::move(expression));
    else if (Skip(u'(')) expression = MakeNode<CallExpression>(std::move(expression), ReadArguments());
    else return expression;
  }
}

ExpressionPointer Parser::ReadCalled() {
  ExpressionPointer called = ReadSuffixes(ReadPrimary(), false);
  if (dynamic_cast<CallExpression*>(called.get())) return called;
  return MakeNode<CallExpression>(std::move(called), ExpressionList());
}

ExpressionList Parser::ReadArguments() {
  ExpressionList arguments;
  if (!Is(u')')) ReadMoreArguments(arguments);
  Expect(u')', u"Expected ')'");
  return arguments;
}

void Parser::ReadMoreArguments(ExpressionList& arguments) {
  do {
    const bool isLeftOut = Is(u',') || Is(u')') || EndsStatement();
    arguments.push_back(isLeftOut ? nullptr : ReadExpression(0));
  } while (Skip(u','));
}

}  // namespace Orvane::VBScript
