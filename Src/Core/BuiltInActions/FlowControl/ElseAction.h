#pragma once

#include "Core/BuiltInActions/DecisionAction.h"
#include "Core/BuiltInActions/FlowControlAction.h"

namespace Orvane {

// Runs its children if those of the nearest decision before it were left out; in a switch, if no case has
// matched.
class TPMElseAction : public TDecisionAction<TPMFlowControlAction> {
public:
  static void Describe(ClassBuilder<TPMElseAction>& c) {
    c.Base<TPMFlowControlAction>().StoredAs(u"action.else").Title(u"Else").HelpPage(3010, u"ElseAction.html");
  }
  TPMActionType GetActionType() const override { return TPMActionType::atElseAction; }
  bool Execute() override;

private:
  Ref<IDecisionAction> FindDecision() const;
};

// Runs its children if the action before it has failed.
class TPMIfPrevFailedAction : public TDecisionAction<TPMFlowControlAction> {
public:
  static void Describe(ClassBuilder<TPMIfPrevFailedAction>& c) {
    c.Base<TPMFlowControlAction>().StoredAs(u"action.if.prevfailed").Title(u"If Prev Action Failed");
    c.HelpPage(3050, u"PrevActionFailed.html");
  }
  TPMActionType GetActionType() const override { return TPMActionType::atIfThenAction; }
  bool Execute() override;
};

}  // namespace Orvane
