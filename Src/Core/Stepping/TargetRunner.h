#pragma once

#include "Core/Stepping/ActionExceptionStack.h"
#include "Core/Stepping/TargetContext.h"

namespace Orvane {

// How a target, or a whole run, has ended.
struct TRunResult {
  bool Succeeded = true;
  bool IsStopped = false;  // by a stop action, or by the user
  Text ErrorActionID;  // of the action that has failed it
  int32_t ErrorActionInstance = 0;
  Text ErrorActionDescription, Errors;
};

// Runs the actions of a target. The tree, their results and the user decide which action comes next.
class TTargetRunner : public TTargetContext {
public:
  using TTargetContext::TTargetContext;

  // Runs the target once, from this action on. Errors of actions are a part of the result; what else goes
  // wrong is raised.
  const TRunResult& Run(const Ref<TPMAction>& firstAction);

  void StopBuild(bool result) override { FStopOrdered = result; }
  bool GetBuildStopped() const override { return FResult.IsStopped; }
  bool GetBuildStoppedResult() const override { return FResult.Succeeded; }
  bool GetExceptionOccurred() const override { return FBlocks.IsFailurePending(); }

private:
  // One run of an action, and what it means for the walk.
  struct TStep {
    TPMAction& Action;
    bool Skip = false;
    bool IsFatal = false;  // nothing can be made of its failure
    bool Succeeded = false;
    bool Continue = false;  // it has succeeded, or its failure doesn't matter
  };
  // Where the walk goes on, and whether it leaves what is around the latest action by a failure.
  struct TWay {
    Ref<TPMAction> Next = nullptr;
    bool HasFailed = true;  // so it is when a run is cut off
  };

  Ref<IPMActionContext> Self() { return Ref<TTargetRunner>(this); }
  void Walk(Ref<TPMAction> next);
  bool PauseIfNeeded(TPMAction& next, bool isFirst);
  bool CheckBreakCondition(TPMAction& action);
  Ref<TPMAction> StepAction(TPMAction& action);
  void Execute(TStep& step);
  void ExecuteWithScripts(TStep& step);
  void EnsureReason(const TStep& step, bool hasWorked);
  TWay ChooseNextAction(const TStep& step);
  Ref<TPMAction> LeaveLoop(TPMAction& loop);
  TWay Leave(const TWalkExit& exit);
  void Fail(const TWalkExit& exit);
  void UpdateCallStack(const TWay& way);

  TRunResult FResult;
  std::optional<bool> FStopOrdered;  // by the action that runs: the result of the build
  TPMActionExceptionBlockStack FBlocks;
  struct TStarted {
    Ref<TPMAction> Action;
    Text LogTitle;
  };
  std::vector<TStarted> FCallStack;  // whose children may still run; each the parent of the next
};

}  // namespace Orvane
