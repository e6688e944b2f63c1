#include "Core/Variables/VariableExpander.h"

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

}  // namespace Orvane
