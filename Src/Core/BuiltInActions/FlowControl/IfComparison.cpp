/*
 * Turns operators into text and back, and decides whether two values satisfy one. Order operators
 * take two steps: CompareByContent picks a type and yields an ordering, then IsOrderAsAsked tests
 * that against the operator. The other operators go straight to IsTextAsAsked. The functions share
 * no state except the constant table of operator texts.
 */
#include "Core/BuiltInActions/FlowControl/IfComparison.h"

#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

#include <algorithm>

namespace Orvane {
namespace {

// Indexed by the number of the operator and searched to get that number back, so the order must be
// that of TPMIfOperator: "<=" at index 3 is coLessThanOrEqual.
constexpr TextView OperatorStrings[] = {
    u"=", u"<>", u"<", u"<=", u">", u">=",
    u"matches Regular Expression", u"does not match Regular Expression",
    u"is in", u"is not in", u"is in CSV", u"is not in CSV",
    u"starts with", u"does not start with", u"ends with", u"does not end with"};

bool IsMemberOfCSV(TextView value, TextView list) {
  // Line breaks in the list separate members just as commas do. Nothing is trimmed: "a, b" has the
  // members "a" and " b".
  return IsOneOf(value, SplitLines(ReplaceAll(list, u",", CrLf)));
}

// Not numbers, as other readers take them.
std::optional<bool> TryBoolWord(TextView text) {
  if (SameText(text, u"True")) return true;
  if (SameText(text, u"False")) return false;
  return std::nullopt;
}

}  // namespace

TextView GetOperatorString(TPMIfOperator value) { return OperatorStrings[size_t(value)]; }

std::optional<TPMIfOperator> TryGetOperator(TextView text) {
  text = Trim(text);
  if (text.empty() || text == u"==") return TPMIfOperator::coEqual;
  if (text == u"matches RegExp") return TPMIfOperator::coRegExpMatch;
  if (text == u"does not match RegExp") return TPMIfOperator::coNotRegExpMatch;
  // The search is exact about letter case, and its position is the operator's number.
  auto found = std::ranges::find(OperatorStrings, text);
  if (found == std::end(OperatorStrings)) return std::nullopt;
  return TPMIfOperator(found - std::begin(OperatorStrings));
}

Text NoSuchOperator(TextView text) {
  const std::vector<Text> known(std::begin(OperatorStrings), std::end(OperatorStrings));
  return Concat({u"There is no operator \"", text, u"\", but there are: ", Join(known, u", ")});
}

// Two values without an order, as with NaN, satisfy only coNotEqual. Operators that look into
// texts would be treated as coEqual here, so callers ask ComparesOrder first.
bool IsOrderAsAsked(TPMIfOperator value, std::partial_ordering order) {
  switch (value) {
    case TPMIfOperator::coNotEqual: return order != 0;
    case TPMIfOperator::coLessThan: return order < 0;
    case TPMIfOperator::coLessThanOrEqual: return order <= 0;
    case TPMIfOperator::coGreaterThan: return order > 0;
    case TPMIfOperator::coGreaterThanOrEqual: return order >= 0;
    default: return order == 0;
  }
}

bool IsTextAsAsked(TPMIfOperator value, const Text& left, const Text& right) {
  using enum TPMIfOperator;
  switch (value) {
    case coRegExpMatch: return RegEx::IsMatch(left, right, {RegExOption::IgnoreCase});
    case coIsSubstring: return Pos(left, right) > 0;
    case coIsCSVMember: return IsMemberOfCSV(left, right);
    case coStartsWith: return StartsText(left, right);
    case coEndsWith: return EndsText(left, right);
    default: break;
  }
  // coNotEndsWith is 15, so this negates the answer for 14, coEndsWith. Order operators have no
  // case above and must not be passed in.
  return !IsTextAsAsked(TPMIfOperator(int(value) - 1), left, right);  // each is behind its opposite
}

TIfComparison CompareByContent(const Text& left, const Text& right) {
  // The first type that fits both sides wins. "10" and "9" are integers, so 10 is greater; "10"
  // and "abc" are compared as texts. "1" and "1.5" meet as floating point.
  if (auto a = TryInt(left), b = TryInt(right); a && b) return {u"integer", *a <=> *b};
  if (auto a = TryDouble(left), b = TryDouble(right); a && b) return {u"floating point", *a <=> *b};
  if (auto a = TryBoolWord(left), b = TryBoolWord(right); a && b) return {u"boolean", *a <=> *b};
  return {u"string", CompareText(left, right) <=> 0};
}

}  // namespace Orvane
