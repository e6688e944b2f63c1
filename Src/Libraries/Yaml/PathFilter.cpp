/*
 * Parses the condition of a path filter into a tree of TFilterExpression and evaluates that tree
 * for one value at a time. The parser has a method for each level of precedence: "||" binds
 * loosest, then "&&", then "!", and last come comparisons and parentheses. Evaluation goes down
 * the same tree, resolves the operands of a comparison to values and hands them to Compare, which
 * builds its operators from a few helpers for equality, order and size. An operand without an
 * operator is tested for truthiness.
 */
#include "Libraries/Yaml/PathFilter.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Libraries/Yaml/Exceptions.h"
#include "Libraries/Yaml/Options.h"
#include "Libraries/Yaml/Path.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>
#include <cmath>

namespace Orvane {

using enum TFilterOperator;

class FilterParser {
public:
  explicit FilterParser(TInputReader& reader) : FReader(reader) {}

  TFilterExpression ParseOr() { return ParseChain(TFilterExpression::TKind::Or, u"||"); }

private:
  // Quotes aren't among these, so a word operator needs a blank before its operand: "in'a'" is
  // read as one word and fails.
  static constexpr TextView WordEnd = u" \t)]";

  [[noreturn]] static void Fail(const char16_t* message) { throw EYAMLPathError(message); }
  char16_t Current() const { return FReader.Current(); }
  void SkipBlanks() {
    while (Current() != 0 && Current() <= u' ') FReader.Read();
  }
  bool IsNext(TextView text) const {
    for (size_t i = 0; i < text.size(); i++)
      if (FReader.Peek(i) != text[i]) return false;
    return true;
  }
  // Blanks are consumed even when the text isn't there. After its failed attempts at signs,
  // ParseOperator can therefore start reading a word at once.
  bool Take(TextView text) {
    SkipBlanks();
    if (!IsNext(text)) return false;
    FReader.Read(int(text.size()));
    return true;
  }
  // The stop itself stays in the reader, and the result may be empty.
  Text ReadUpTo(TextView stops) {
    Text text;
    while (!FReader.IsEOF() && stops.find(Current()) == TextView::npos) text += FReader.Read();
    return text;
  }
  bool AtComparisonEnd() {
    SkipBlanks();
    return FReader.IsEOF() || Current() == u')' || IsNext(u"&&") || IsNext(u"||");
  }

  // Parts with the same operator between them.
  TFilterExpression ParseChain(TFilterExpression::TKind kind, TextView sign) {
    std::vector<TFilterExpression> parts;
    do
      parts.push_back(kind == TFilterExpression::TKind::Or ? ParseChain(TFilterExpression::TKind::And, u"&&")
                                                           : ParseNot());
    while (Take(sign));
    // A lone part is passed on as it is, so And and Or nodes have at least two parts. "@.a || @.b
    // && @.c" becomes an Or of @.a and an And of the other two.
    return parts.size() == 1 ? std::move(parts[0]) : Combine(kind, std::move(parts));
  }

  static TFilterExpression Combine(TFilterExpression::TKind kind, std::vector<TFilterExpression> parts) {
    TFilterExpression combined;
    combined.FKind = kind;
    combined.FParts = std::move(parts);
    return combined;
  }

  TFilterExpression ParseNot() {
    // Signs cancel in pairs, so "!!@.a" is the same as "@.a". What follows is a whole comparison:
    // "!@.a == 1" negates its outcome, not @.a.
    bool negated = false;
    while (Take(u"!")) negated = !negated;
    TFilterExpression primary = ParsePrimary();
    if (!negated) return primary;
    std::vector<TFilterExpression> parts;
    parts.push_back(std::move(primary));
    return Combine(TFilterExpression::TKind::Not, std::move(parts));
  }

  TFilterExpression ParsePrimary() {
    if (!Take(u"(")) return ParseComparison();
    // Each parenthesis leads back to ParseOr, so this limit bounds the recursion here and in
    // Evaluate. The count isn't restored after an error, since that ends the parsing. The
    // parenthesis right behind "?" isn't counted, as PathParser takes it.
    if (++FDepth > YAMLMaximumDepth) Fail(u"Maximum nesting depth exceeded");
    TFilterExpression inner = ParseOr();
    if (!Take(u")")) Fail(u"Missing closing parenthesis in filter expression.");
    FDepth--;
    return inner;
  }

  TFilterExpression ParseComparison() {
    TFilterExpression comparison;
    comparison.FLeft = ParseOperand();
    // FOperator then keeps its default, foTruthiness.
    if (AtComparisonEnd()) return comparison;
    comparison.FOperator = ParseOperator();
    // This operator may go without a right side, which then is True. "@.a empty false" asks for
    // the opposite.
    if (comparison.FOperator == foEmpty && (AtComparisonEnd() || Current() == u']'))
      comparison.FRight = LiteralOf(TYAMLValueType::vtBoolean, u"True");
    else
      comparison.FRight = ParseOperand();
    return comparison;
  }

  TFilterOperator ParseOperator() {
    // Longer signs must come before the ones they begin with: with ">" first, ">=" would leave a
    // "=" that no operand can start with.
    static constexpr struct { TextView Sign; TFilterOperator Operator; } signs[] = {
        {u"==", foEquals}, {u"!=", foNotEquals}, {u">=", foGreaterEq}, {u"<=", foLessEq},
        {u">", foGreater}, {u"<", foLess},       {u"=~", foRegexMatch},
    };
    for (const auto& known : signs)
      if (Take(known.Sign)) return known.Operator;
    static constexpr struct { TextView Word; TFilterOperator Operator; } words[] = {
        {u"in", foIn}, {u"nin", foNotIn}, {u"contains", foContains}, {u"size", foSize}, {u"empty", foEmpty},
    };
    // The word is read whole before it is compared, so "int" isn't mistaken for "in".
    const Text word = ReadUpTo(WordEnd);
    for (const auto& known : words)
      if (SameText(known.Word, word)) return known.Operator;
    Fail(u"Invalid filter operator in YAML path.");
  }

  TFilterOperand ParseOperand() {
    SkipBlanks();
    const char16_t c = Current();
    if (c == u'@' || c == u'$') return ParsePath(c == u'$');
    if (c == u'\'' || c == u'"') return ParseQuoted();
    if (IsDigit(c) || c == u'-') return ParseNumber();
    if (c == u'_' || IsOfClass(c, ccAlpha)) return ParseWord();
    Fail(u"Invalid operand in filter expression.");
  }

  static TFilterOperand LiteralOf(TYAMLValueType type, Text text) {
    return {Make<TYAMLValue>(nullptr, type, std::move(text))};
  }

  TFilterOperand ParsePath(bool startsAtRoot) {
    FReader.Read();
    // A bare "@" or "$" has an empty rest and stands for the start value itself. Brackets don't
    // end the path, so "@.a[0]" is taken whole.
    const Text path = Current() == u'.' ? ReadUpTo(u" \t)&|=!<>") : Text();
    TFilterOperand operand{nullptr, startsAtRoot};
    try {
      // "@.size" is parsed as "$.size"; StartsAtRoot keeps which value the path begins at. If
      // parsing fails, Path stays null.
      operand.Path = std::make_shared<TYAMLPathProcessor>(u"$" + path);
    } catch (const EYAMLPathError&) {  // it leads nowhere
    }
    return operand;
  }

  // An empty text stands for false.
  TFilterOperand ParseQuoted() {
    FReader.Read();
    const Text text = ReadUpTo(u"'\"");
    if (FReader.IsEOF()) Fail(u"Missing end quote in YAML path.");
    FReader.Read();
    return text.empty() ? LiteralOf(TYAMLValueType::vtBoolean, u"False")
                        : LiteralOf(TYAMLValueType::vtString, text);
  }

  TFilterOperand ParseNumber() {
    Text text(1, FReader.Read());
    while (IsDigit(Current()) || (Current() != 0 && TextView(u".eE+-").find(Current()) != TextView::npos))
      text += FReader.Read();
    // Without a dot, the text must be an integer: "1.5e3" is a float, but "1e3" raises an error.
    // So does "1-2", which the loop above collects as one text.
    auto value = text.find(u'.') == Text::npos ? TryInt(text).has_value() : TryDouble(text).has_value();
    if (!value) Fail(u"Invalid operand in filter expression.");
    return LiteralOf(text.find(u'.') == Text::npos ? TYAMLValueType::vtInteger : TYAMLValueType::vtFloat, text);
  }

  // A word that begins like "true" or "false" must be "true" or "false".
  TFilterOperand ParseWord() {
    if (TextView(u"tfTF").find(Current()) != TextView::npos) {
      const Text word = ReadUpTo(WordEnd);
      // A word like "test" gets here and has to be written in quotes, while "active" needs none.
      if (!SameText(word, u"true") && !SameText(word, u"false")) Fail(u"Invalid operand in filter expression.");
      return LiteralOf(TYAMLValueType::vtBoolean, word);
    }
    Text word;
    while (Current() != 0 && TYAMLCharUtils::IsAlphaNumeric(Current())) word += FReader.Read();
    return LiteralOf(TYAMLValueType::vtString, word);
  }

  TInputReader& FReader;
  // Parentheses that are open at this point of the parsing.
  int FDepth = 0;
};

namespace {

// Decides conditions such as "[?(@.a)]". Null, false, zero, an empty string and an empty
// collection fail; a string "0" passes, because its text isn't empty.
bool IsTruthy(TYAMLValue& value) {
  switch (value.GetValueType()) {
    case TYAMLValueType::vtNull: return false;
    case TYAMLValueType::vtBoolean: return value.AsBoolean();
    case TYAMLValueType::vtInteger: return value.AsInteger() != 0;
    case TYAMLValueType::vtFloat: return value.AsFloat() != 0;
    case TYAMLValueType::vtString: return !value.GetRawValue().empty();
    case TYAMLValueType::vtSequence:
    case TYAMLValueType::vtMapping: return value.GetCount() > 0;
    default: return true;
  }
}

// Expects a numeric value. Great integers lose digits as doubles, so the callers compare two
// integers without it.
double NumberOfYAML(TYAMLValue& value) { return value.IsInteger() ? double(value.AsInteger()) : value.AsFloat(); }

bool AreEqualYAML(TYAMLValue& left, TYAMLValue& right) {
  if (left.IsNumeric() && right.IsNumeric()) {
    if (left.IsInteger() && right.IsInteger()) return left.AsInteger() == right.AsInteger();
    // The tolerance makes 0.3 equal to 0.30000000000000004, a typical result of binary rounding.
    return std::fabs(NumberOfYAML(left) - NumberOfYAML(right)) < 1e-10;
  }
  // Across types, the texts decide, so a quoted '5' can equal the number 5.
  if (left.GetValueType() != right.GetValueType()) return left.AsString() == right.AsString();
  if (left.IsBoolean()) return left.AsBoolean() == right.AsBoolean();
  return left.IsNull() || (left.IsString() && left.GetRawValue() == right.GetRawValue());
}

bool IsLessYAML(TYAMLValue& left, TYAMLValue& right) {
  // One side that isn't a number makes this a comparison of texts, where "10" comes before "9".
  if (!left.IsNumeric() || !right.IsNumeric()) return left.AsString() < right.AsString();
  if (left.IsInteger() && right.IsInteger()) return left.AsInteger() < right.AsInteger();
  return NumberOfYAML(left) < NumberOfYAML(right);
}

int64_t SizeOfYAML(TYAMLValue& value) {
  return value.IsSequence() || value.IsMapping() ? value.GetCount() : int64_t(value.AsString().size());
}

bool IsInYAMLList(TYAMLValue& value, TYAMLValue& list) {
  // Guards the cast below. Something that isn't a list contains nothing, so foIn is false for it
  // and foNotIn true.
  if (!list.IsSequence() && !list.IsSet()) return false;
  auto& items = static_cast<TYAMLSequence&>(list);
  return std::any_of(items.begin(), items.end(),
                     [&](const Ref<TYAMLValue>& item) { return AreEqualYAML(value, *item); });
}

bool Compare(TYAMLValue& left, TFilterOperator comparison, TYAMLValue& right) {
  switch (comparison) {
    case foEquals: return AreEqualYAML(left, right);
    case foNotEquals: return !AreEqualYAML(left, right);
    // "Greater" is "less" with the sides exchanged, so one helper defines the order.
    case foGreater: return IsLessYAML(right, left);
    // Not written as a negated IsLessYAML, which would hold for a NaN. This way a NaN is neither
    // greater, less nor equal.
    case foGreaterEq: return IsLessYAML(right, left) || AreEqualYAML(left, right);
    case foLess: return IsLessYAML(left, right);
    case foLessEq: return IsLessYAML(left, right) || AreEqualYAML(left, right);
    case foRegexMatch: return RegEx::IsMatch(left.AsString(), right.AsString());
    case foIn: return IsInYAMLList(left, right);
    case foNotIn: return !IsInYAMLList(left, right);
    case foContains: return Pos(right.AsString(), left.AsString()) > 0;
    case foSize: return SizeOfYAML(left) == right.AsInteger();
    // The right side says which answer is wanted: True for an empty left side, False for one with
    // content.
    case foEmpty: return (SizeOfYAML(left) == 0) == right.AsBoolean();
    case foTruthiness: return IsTruthy(left);
  }
  return false;
}

}  // namespace

// A path that fails on the way has found nothing.
Ref<TYAMLValue> TFilterOperand::Resolve(const TFilterContext& context) const {
  if (Literal) return Literal;
  // Remains the result if Path is null, so Evaluate has a value to dereference and not a null
  // reference.
  Ref<TYAMLValue> found = Make<TYAMLValue>();
  try {
    if (Path) Path->QuerySingle(StartsAtRoot ? context.RootDocument : context.CurrentItem, found);
  } catch (const Exception&) {
    return Make<TYAMLValue>();
  }
  return found;
}

TFilterExpression TFilterExpression::Parse(TInputReader& reader) { return FilterParser(reader).ParseOr(); }

bool TFilterExpression::Evaluate(const TFilterContext& context) const {
  auto holds = [&](const TFilterExpression& part) { return part.Evaluate(context); };
  switch (FKind) {
    // Parts are evaluated from left to right up to the first that settles the result; the paths in
    // the rest aren't searched.
    case TKind::And: return std::all_of(FParts.begin(), FParts.end(), holds);
    case TKind::Or: return std::any_of(FParts.begin(), FParts.end(), holds);
    // ParseNot gives such a node exactly one part.
    case TKind::Not: return !holds(FParts[0]);
    case TKind::Comparison: break;
  }
  Ref<TYAMLValue> left = FLeft.Resolve(context);
  // FRight was never filled in for foTruthiness. Compare ignores its right side then, but still
  // needs a value to refer to.
  Ref<TYAMLValue> right = FOperator == foTruthiness ? left : FRight.Resolve(context);
  return Compare(*left, FOperator, *right);
}

}  // namespace Orvane
