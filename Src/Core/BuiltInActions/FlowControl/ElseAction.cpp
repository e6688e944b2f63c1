#include "Core/BuiltInActions/FlowControl/ElseAction.h"

namespace Orvane {

bool TPMElseAction::Execute() {
  if (auto owner = Cast<IPMSwitchAction>(GetParent())) {
    if (GetNextSibling()) Fail(u"Error : Else must be the last child of Switch!");
    return Decide(!owner->CaseFound());
  }
  auto decision = FindDecision();
  if (!decision)
    Fail(
        u"Error : Previous Sibling Action must be an \"If Then\" Action, or the Parent Action must "
        u"be a Switch Action!");
  return Decide(!decision->TestResult());
}

Ref<IDecisionAction> TPMElseAction::FindDecision() const {
  auto action = GetPrevEnabledSibling();
  while (action && action->GetActionType() != TPMActionType::atIfThenAction)
    action = action->GetPrevEnabledSibling();
  return Cast<IDecisionAction>(action);
}

bool TPMIfPrevFailedAction::Execute() {
  auto group = Cast<IPMAsyncGroupAction>(GetParent());
  auto previous = group && group->RunsBranches() ? nullptr : GetPrevEnabledSibling();
  if (!previous) Fail(u"Error : Action has no Previous Sibling!");
  const TPMActionStatus status = previous->GetActionStatus();
  const bool hasFailed = status == TPMActionStatus::bsError || status == TPMActionStatus::bsErrorIgnored;
  LogSuccess(hasFailed ? u"Previous action failed, child actions will be run"
                       : u"Previous action succeeded, child actions will not be run");
  return Decide(hasFailed);
}

}  // namespace Orvane
