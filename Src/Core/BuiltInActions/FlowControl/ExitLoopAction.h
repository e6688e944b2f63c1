#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/BlockActions.h"

namespace Orvane {

// Leaves the innermost loop that it is in.
class TExitLoopAction : public TPMAction, public IPMExitLoopAction {
public:
  static void Describe(ClassBuilder<TExitLoopAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atExitLoop; }
  bool Execute() override;

  Ref<TPMAction> GetLoopAction() const override;
  using TPMAction::GetNextAction;
  Ref<TPMAction> GetNextAction(TPMAction& from) override;
  void Reset() override { FNextAction = std::nullopt; }

private:
  std::optional<WeakRef<TPMAction>> FNextAction;  // what follows the loop; only after it was left
};

}  // namespace Orvane
