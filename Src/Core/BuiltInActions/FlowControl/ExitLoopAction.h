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
};

}  // namespace Orvane
