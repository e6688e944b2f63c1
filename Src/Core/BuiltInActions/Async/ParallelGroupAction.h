#pragma once

#include "Core/Actions/BlockActions.h"
#include "Core/BuiltInActions/FlowControl/GroupAction.h"

namespace Orvane {

class TBranches;
enum class TSteppingCommand;

// A group whose children run beside each other. It ends when all of them have, and fails when one of them
// did.
class TPMParallelGroupAction : public TGroupAction, public IPMAsyncGroupAction {
public:
  static void Describe(ClassBuilder<TPMParallelGroupAction>& c);
  TPMParallelGroupAction();
  TPMActionType GetActionType() const override { return TPMActionType::atAsyncAction; }
  Text GetFormattedDescription() const override;
  bool Execute() override;

  void StopSignalled() override;
  void TerminateAction() override;
  bool RunsBranches() const override;

  using TGroupAction::GetNextAction;
  Ref<TPMAction> GetNextAction(TPMAction& from) override;

  // The errors of all branches that have failed.
  Text GetErrors() const override;
  Text GetErrorActionDescription() const override;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  void SetMaxThreads(int32_t value) { FMaxThreads = std::max(value, 2); }
  void CheckChildren();
  void LogSettings();
  std::vector<Ref<TPMAction>> GetRunableChildren() const;
  bool RunBranches();
  bool TakeResults(const TBranches& branches);
  void Interrupt(TSteppingCommand how);
  void SetBranches(const std::shared_ptr<TBranches>& value);

  bool FDisableAsync = false, FLimitThreads = false;
  int32_t FMaxThreads = 0;
  uint32_t FThreadStartDelayMs = 0;

  bool FHasRunBranches = false;  // in the latest run: the walk passes over them then
  Text FBranchErrors, FFailedActions;
  mutable std::mutex FBranchesLock;      // guards the pointer
  std::shared_ptr<TBranches> FBranches;  // while they run
};

}  // namespace Orvane
