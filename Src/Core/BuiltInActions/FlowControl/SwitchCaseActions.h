#pragma once

#include "Core/BuiltInActions/DecisionAction.h"
#include "Core/BuiltInActions/FlowControlAction.h"

namespace Orvane {

// Runs the first Case below it that matches its value; if none does, the Else at the end.
class TPMSwitchAction : public TPMFlowControlAction, public IPMSwitchAction {
public:
  static void Describe(ClassBuilder<TPMSwitchAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atSwitchAction; }
  bool GetIsErrorFatal() const override { return false; }
  Text GetFormattedDescription() const override { return Concat({u"Switch [", FSwitchValue, u"]"}); }
  bool Execute() override;

  bool TestValue(const Text& caseValue, bool useRegularExpression) override;
  bool CaseFound() const override { return FCaseFound; }

private:
  Text FSwitchValue, FExpandedValue;
  bool FAllowBlankValue = false, FCaseFound = false;
};

class TPMCaseAction : public TDecisionAction<TPMFlowControlAction> {
public:
  static void Describe(ClassBuilder<TPMCaseAction>& c);
  void AfterConstruction() override;
  TPMActionType GetActionType() const override { return TPMActionType::atCaseAction; }
  bool GetIsErrorFatal() const override { return false; }
  Text GetFormattedDescription() const override { return Concat({u"Case [", FCaseValue, u"]"}); }
  bool Execute() override;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  Text FCaseValue;
  bool FUseRegex = false;
};

}  // namespace Orvane
