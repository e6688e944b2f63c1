#include "Core/Variables/VariableExpander.h"

#include "Core/Variables/Variable.h"
#include "Core/Variables/VariableErrors.h"

#include <algorithm>

namespace Orvane {

TVariableExpanderFunc VariableExpander;

bool TVariableAntiRecursion::TryPushVariable(const Text& variable) {
  if (std::ranges::find(FStack, variable) != FStack.end()) return false;
  FStack.push_back(variable);
  return true;
}

bool TVariableAntiRecursion::TryPopVariable(const Text& variable) {
  if (FStack.empty() || FStack.back() != variable) return false;
  FStack.pop_back();
  return true;
}

TVariableInExpansion::TVariableInExpansion(TVariableAntiRecursion& antiRecursion, const IVariable& variable,
                                           TextView complaint)
    : FAntiRecursion(antiRecursion), FKey(LowerAscii(variable.GetFullName())) {
  constexpr int deepest = 500;  // each takes room on the stack
  if (antiRecursion.GetDepth() >= deepest)
    throw EVariableRecursionException(u"Variables refer to each other too deeply");
  if (!antiRecursion.TryPushVariable(FKey))
    throw EVariableRecursionException(Concat({complaint, variable.GetName()}));
}

}  // namespace Orvane
