#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/BlockActions.h"

namespace Orvane {

// The base of actions that decide whether their children run: Execute ends with `return Decide(…)`.
template <std::derived_from<TPMAction> B>
class TDecisionAction : public B, public IDecisionAction {
public:
  bool TestResult() const override { return FResult; }
  void StartAction(const Ref<IPMActionContext>& context) override {
    FResult = false;  // also if it is skipped then
    B::StartAction(context);
  }

protected:
  bool Decide(bool result) {
    FResult = result;
    if (!result) this->SetActionStatus(TPMActionStatus::bsCompletedSkipped);
    return true;
  }
  // A script may make a success of a failure; but there was no decision.
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override {
    bool isUndecided = !FResult && state == TPMNextActionSourceState::nsBeforeChildren;
    return isUndecided ? TPMNextAction::naDelegateToParent : proposed;
  }

private:
  bool FResult = false;
};

}  // namespace Orvane
