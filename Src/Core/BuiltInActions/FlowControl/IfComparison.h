#pragma once

#include "Runtime/Enumeration.h"

#include <compare>
#include <optional>

// How the terms of a condition compare their values.
namespace Orvane {

enum class TPMIfOperator {
  coEqual, coNotEqual, coLessThan, coLessThanOrEqual, coGreaterThan, coGreaterThanOrEqual, coRegExpMatch,
  coNotRegExpMatch, coIsSubstring, coNotSubstring, coIsCSVMember, coNotCSVMember, coStartsWith,
  coNotStartsWith, coEndsWith, coNotEndsWith
};
inline void Describe(EnumBuilder<TPMIfOperator>& e) {
  e.Members(
      u"coEqual coNotEqual coLessThan coLessThanOrEqual coGreaterThan coGreaterThanOrEqual coRegExpMatch "
      u"coNotRegExpMatch coIsSubstring coNotSubstring coIsCSVMember coNotCSVMember coStartsWith coNotStartsWith "
      u"coEndsWith coNotEndsWith");
}

TextView GetOperatorString(TPMIfOperator value);  // as users see it, and files hold it: "<="
std::optional<TPMIfOperator> TryGetOperator(TextView text);  // coEqual for an empty text
Text NoSuchOperator(TextView text);  // what users are told of another text

// The first six ask for the order of two values, the others look into texts.
inline bool ComparesOrder(TPMIfOperator value) { return value <= TPMIfOperator::coGreaterThanOrEqual; }
bool IsOrderAsAsked(TPMIfOperator value, std::partial_ordering order);
// Ignoring case, but for "is in".
bool IsTextAsAsked(TPMIfOperator value, const Text& left, const Text& right);

struct TIfComparison {
  TextView TypeName;
  std::partial_ordering Order;
};
// As numbers or Booleans if both are, else as texts, ignoring case.
TIfComparison CompareByContent(const Text& left, const Text& right);

}  // namespace Orvane
