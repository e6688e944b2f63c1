#include "Core/BuiltInActions/FlowControl/WhileAction.h"

#include "Core/Actions/ActionScript.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TWhileAction::Describe(ClassBuilder<TWhileAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.while").Title(u"While Loop").HelpPage(509, u"While.html");
}

Text TWhileAction::GetFormattedDescription() const {
  auto condition = GetFilledScript(u"Condition");
  if (!condition) return GetActionName() + u" []";
  return Concat({GetActionName(), u" [ ", SplitLines(condition->GetScript()).front(), u" ]"});
}

Text TWhileAction::GetStatusText() const {
  if (GetActionStatus() != TPMActionStatus::bsCompleted || FIterations == 0)
    return TPMAction::GetStatusText();
  return Concat({u"Completed ", IntToText(FIterations), u" Iterations"});
}

// The condition ends a loop by leaving out the next pass; but the loop did run.
void TWhileAction::EndAction(bool result) {
  TPMAction::EndAction(result);
  if (GetActionStatus() == TPMActionStatus::bsSkipped && FIterations > 0)
    SetActionStatus(TPMActionStatus::bsCompleted);
}

void TWhileAction::ResetBuildStatus() {
  TPMAction::ResetBuildStatus();
  FIterations = 0;
}

TPMNextAction TWhileAction::GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) {
  if (state == TPMNextActionSourceState::nsBeforeChildren) return proposed;
  return std::exchange(FExitRequested, false) ? TPMNextAction::naDelegateToParent : TPMNextAction::naSelf;
}

}  // namespace Orvane
