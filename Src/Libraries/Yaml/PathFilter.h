#pragma once

#include "Libraries/Yaml/Collections.h"
#include "Libraries/Yaml/InputReader.h"

namespace Orvane {

class TYAMLPathProcessor;

enum class TFilterOperator {
  foEquals, foNotEquals, foGreater, foGreaterEq, foLess, foLessEq, foRegexMatch, foIn, foNotIn, foContains, foSize,
  foEmpty, foTruthiness  // of the left side alone
};

// The value that a filter is asked about.
struct TFilterContext {
  Ref<TYAMLValue> CurrentItem, RootDocument;
};

// One side of a comparison: a value written in the path, or a path to one.
struct TFilterOperand {
  Ref<TYAMLValue> Literal;
  bool StartsAtRoot = false;
  std::shared_ptr<const TYAMLPathProcessor> Path;  // null for a wrong path, which leads nowhere

  Ref<TYAMLValue> Resolve(const TFilterContext& context) const;
};

// What stands between "[?(" and ")]".
class TFilterExpression {
public:
  static TFilterExpression Parse(TInputReader& reader);
  bool Evaluate(const TFilterContext& context) const;

private:
  friend class FilterParser;
  enum class TKind { Comparison, And, Or, Not };

  TKind FKind = TKind::Comparison;
  std::vector<TFilterExpression> FParts;
  TFilterOperand FLeft, FRight;
  TFilterOperator FOperator = TFilterOperator::foTruthiness;
};

}  // namespace Orvane
