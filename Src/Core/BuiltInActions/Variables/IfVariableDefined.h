#pragma once

#include "Core/BuiltInActions/DecisionAction.h"

namespace Orvane {

// Runs its children if there is a variable of that name; inverted, if there is none.
class TPMIfVariableDefined : public TDecisionAction<TPMAction> {
public:
  static void Describe(ClassBuilder<TPMIfVariableDefined>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atIfThenAction; }
  Text GetFormattedDescription() const override {
    return Concat({GetActionName(), u" [", FPMVariable, u"]"});
  }
  bool Execute() override;

private:
  TVariableName FPMVariable;
  bool FInvert = false, FFailIfNotDefined = false;
};

}  // namespace Orvane
