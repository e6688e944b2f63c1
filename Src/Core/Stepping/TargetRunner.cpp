#include "Core/Stepping/TargetRunner.h"

#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/BlockActions.h"
#include "Core/Actions/BreakPoint.h"
#include "Core/Stepping/Stepper.h"
#include "Core/Targets/Target.h"
#include "Core/Utils/LockList.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Finally.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr int32_t MaxCallDepth = 100;

// Keeps actions with the same lock ID in parallel branches apart.
class ActionLock {
public:
  explicit ActionLock(const TPMAction& action) : FName(action.GetEffectiveLockID()) {
    LockList().Lock(FName);
  }
  ActionLock(const ActionLock&) = delete;
  ~ActionLock() { LockList().Unlock(FName); }

private:
  const Text FName;
};

// Scripts can read the settings that files have enciphered, and tools print them.
void AddSecretSettings(const TPMAction& action) {
  for (const Property* property : action.GetClass().Properties())
    if (property->IsEncrypted()) TSecretsInSight::Add(property->GetText(action));
}

void Increment(TPMAction& action, TextView name) {
  if (!action.IsVariableDefined(name)) return;
  const Variant count = action.GetVariableValue(name);
  if (!count.IsNull()) action.SetVariable(name, int32_t(TryInt(count.ToText()).value_or(0) + 1));
}

void CountFailure(TPMAction& action, bool isIgnored) {
  // Guards the counts, as parallel branches fail at the same time. No handler of messages needs it.
  static std::mutex lock;
  std::lock_guard guard(lock);
  for (TextView name : {u"PMERRORCOUNT", u"PMBUILDERRORS"}) Increment(action, name);
  if (isIgnored)
    for (TextView name : {u"PMIGNOREDERRORS", u"PMIGNOREDBUILDERRORS"}) Increment(action, name);
}

TWalkExit ExitBy(TWalkExit::TReason reason, TPMAction& action, bool result = false) {
  // The description is empty when a value in it can't be expanded, which may be the very failure.
  Text description = action.GetErrorActionDescription();
  if (description.empty()) description = action.GetDescription();
  return {.Reason = reason,
          .Result = result,
          .ActionID = action.GetObjectID(),
          .ActionInstance = action.GetRunCount(),
          .ActionDescription = description,
          .Errors = action.GetErrors()};
}

}  // namespace

const TRunResult& TTargetRunner::Run(const Ref<TPMAction>& firstAction) {
  SendTargetStartMessage();
  bool isWhole = false;
  const auto walk = [&] {
    Walk(firstAction);
    isWhole = true;
  };
  DoAndEnd(walk, [&] {
    FResult.Succeeded &= isWhole;
    UpdateCallStack({});  // what is still running was cut off
    SendTargetEndMessage(FResult.Succeeded);
  });
  return FResult;
}

void TTargetRunner::Walk(Ref<TPMAction> next) {
  if (FSettings.CallDepth > MaxCallDepth) {
    FResult.Errors = u"Error: Call stack limit has been reached!";
    SendTargetMessage(FResult.Errors, TStatusTag::Error);
    FResult.Succeeded = false;
    return;
  }
  for (bool isFirst = true; next && PauseIfNeeded(*next, isFirst); isFirst = false) next = StepAction(*next);
  if (!FSettings.Stepper->IsInterrupted()) return;
  FResult.Succeeded = false;
  FResult.IsStopped = true;
}

// False when the run is over.
bool TTargetRunner::PauseIfNeeded(TPMAction& next, bool isFirst) {
  TStepper& stepper = *FSettings.Stepper;
  if (stepper.IsInterrupted()) return false;
  const bool isBreak = !stepper.MustPause();
  if (isBreak && !CheckBreakCondition(next)) return true;

  if (!isFirst) SendBuildPausingMessage();
  SendActionBreakPointMessage(next);
  FTarget->SetStatus(TTargetState::asPaused);
  const bool goesOn = stepper.WaitForCommand(&next);
  FTarget->SetStatus(TTargetState::asRunning);
  if (goesOn) {
    SendBuildContinuingMessage(next);
  } else {
    next.SetActionStatus(TPMActionStatus::bsReady);
    SendActionEndBreakPointMessage(next);
  }
  return goesOn;
}

bool TTargetRunner::CheckBreakCondition(TPMAction& action) {
  const auto& breakPoint = action.GetBreakPoint();
  if (!FSettings.EnableBreakPoints || !breakPoint || !breakPoint->GetEnabled()) return false;
  TStepper::TExecution execution(*FSettings.Stepper, action);  // so that a condition without end can be ended
  try {
    return breakPoint->Evaluate(
        [&](TBuildScript& condition) { return FScripts.Evaluate(action, condition); });
  } catch (const std::exception& error) {
    SendTargetMessage(u"Error in the condition of a breakpoint : " + MessageOf(error),
                      TStatusTag::Error);
    return true;
  }
}

// ---- One action ----

Ref<TPMAction> TTargetRunner::StepAction(TPMAction& action) {
  std::optional<ActionLock> lock;
  if (FSettings.IsAsync) lock.emplace(action);
  if (FSettings.Stepper->IsInterrupted()) return nullptr;  // while it waited for its turn

  TStep step{action};
  TWay way;
  FBlocks.StartBlock(action);
  AddSecretSettings(action);
  action.StartAction(Self());
  FCallStack.push_back({&action, action.GetExpandedLogTitle()});
  const Text& title = FCallStack.back().LogTitle;
  SendActionStartMessage(action, title);
  const auto execute = [&] {
    Execute(step);
    way = ChooseNextAction(step);
  };
  DoAndEnd(execute, [&] {
    const bool result = step.Succeeded || action.GetIgnoreFailure();
    action.EndAction(result);
    SendActionEndMessage(action, title, result);
  });
  UpdateCallStack(way);
  return way.Next;
}

void TTargetRunner::Execute(TStep& step) {
  TPMAction& action = step.Action;
  TStepper::TExecution execution(*FSettings.Stepper, action);
  try {
    action.ResetLocalVariables(true);
  } catch (const std::exception& error) {
    action.LogError(u"Error in Action Local variables : ", MessageOf(error));
    step.IsFatal = true;
  }
  // What the action starts gets the variables around it; so do targets and projects that it runs.
  const Environment::TLayer variables([&action](Environment::Entries& entries) {
    if (auto around = action.GetVariableNameSpace()) around->AddOwnEntries(entries);
  });
  if (!step.IsFatal) step.IsFatal = !FScripts.CheckCondition(action, step.Skip);
  if (step.IsFatal) {
    CountFailure(action, false);
    action.SetActionStatus(TPMActionStatus::bsError);
    return;
  }
  if (!step.Skip) ExecuteWithScripts(step);
  if (step.Skip) {
    step.Succeeded = step.Continue = true;
    action.SetActionStatus(TPMActionStatus::bsSkipped);
    if (dynamic_cast<IPMIteratorAction*>(&action)) action.Reset();  // it may have been in the middle
    if (auto* handler = dynamic_cast<IPMCatchAction*>(&action); handler && handler->GetException())
      action.LogWarning(u"The failure counts as caught, though this Catch is skipped");
  }
}

void TTargetRunner::ExecuteWithScripts(TStep& step) {
  TPMAction& action = step.Action;
  const bool ignores = action.GetIgnoreFailure();
  const bool canRun = FScripts.DoBeforeScript(action, step.Skip);
  if (step.Skip) return;
  FStopOrdered = std::nullopt;
  const bool hasWorked = step.Succeeded = canRun && action.DoExecute();
  step.Continue = FStopOrdered.value_or(step.Succeeded) || ignores;
  if (!FScripts.DoAfterScript(action, step.Succeeded, step.Continue)) step.Continue = ignores;

  EnsureReason(step, hasWorked);
  if (!step.Succeeded) CountFailure(action, step.Continue);
  if (step.Continue) action.SaveDynamicProperties();
  using enum TPMActionStatus;
  if (!step.Continue) action.SetActionStatus(bsError);
  else if (!step.Succeeded) action.SetActionStatus(bsErrorIgnored);
  else if (action.GetActionStatus() == bsError) action.SetActionStatus(bsCompleted);
}

// Whoever catches a failure, or hears of it in a host, asks for the errors of the action.
void TTargetRunner::EnsureReason(const TStep& step, bool hasWorked) {
  const bool hasFailed = !step.Succeeded || (!step.Continue && !FStopOrdered);
  if (!hasFailed || FSettings.Stepper->IsInterrupted() || !step.Action.GetErrors().empty()) return;
  step.Action.LogError(hasWorked ? u"Failed by its script AfterAction." : u"Failed without giving a reason.");
}

// ---- The way ----

TTargetRunner::TWay TTargetRunner::ChooseNextAction(const TStep& step) {
  using enum TWalkExit::TReason;
  TPMAction& action = step.Action;
  const auto goOn = [&] { return TWay{action.GetNextAction(Self(), action), false}; };
  if (FSettings.Stepper->IsInterrupted()) return {};
  if (step.IsFatal || (!step.Continue && action.GetIsErrorFatal())) {
    Fail(ExitBy(Failure, action));
    return {};
  }
  // An error or exit that has waited for the End action goes on now, even if that action is skipped.
  if (action.GetActionType() == TPMActionType::atEndAction)
    if (auto pending = FBlocks.EndBlock(action)) return Leave(*pending);
  if (step.Skip) return goOn();

  if (FStopOrdered && !action.GetIgnoreFailure()) return Leave(ExitBy(StopBuild, action, *FStopOrdered));
  switch (action.GetActionType()) {
    case TPMActionType::atStopAction: return Leave(ExitBy(StopBuild, action, step.Continue));
    case TPMActionType::atExitActionListAction: return Leave(ExitBy(ExitTarget, action));
    default: break;
  }
  if (!step.Continue) return Leave(ExitBy(Failure, action));

  if (action.GetActionType() == TPMActionType::atExitLoop)
    if (auto loop = dynamic_cast<IPMExitLoopAction&>(action).GetLoopAction())
      return Leave({.Reason = ExitLoop, .Loop = loop});
  return goOn();
}

TTargetRunner::TWay TTargetRunner::Leave(const TWalkExit& exit) {
  using enum TWalkExit::TReason;
  const bool hasFailed = exit.Reason == Failure || (exit.Reason == StopBuild && !exit.Result);
  if (auto next = FBlocks.Leave(exit)) return {next, hasFailed};
  if (exit.Reason == ExitLoop) return {LeaveLoop(*exit.Loop), hasFailed};
  if (exit.Reason == StopBuild) FResult.IsStopped = true;
  if (hasFailed) Fail(exit);
  return {nullptr, hasFailed};
}

// Goes on behind the loop, as after its last pass. The run must have left all Try blocks by then: an error in
// one may keep it in the loop.
Ref<TPMAction> TTargetRunner::LeaveLoop(TPMAction& loop) {
  auto next = loop.GetNextAction(Self(), *loop.GetChildActions().back());
  loop.ResetChildrenAtRuntime(true);
  return next;
}

void TTargetRunner::Fail(const TWalkExit& exit) {
  FResult.Succeeded = false;
  FResult.ErrorActionID = exit.ActionID;
  FResult.ErrorActionInstance = exit.ActionInstance;
  FResult.ErrorActionDescription = exit.ActionDescription;
  FResult.Errors = exit.Errors;
}

// An action is done with its children as soon as the walk goes on elsewhere.
void TTargetRunner::UpdateCallStack(const TWay& way) {
  const Ref<TPMAction> parent = way.Next ? way.Next->GetParent() : nullptr;
  for (; !FCallStack.empty() && FCallStack.back().Action != parent; FCallStack.pop_back()) {
    FCallStack.back().Action->ChildrenDone(!way.HasFailed);
    SendActionChildrenDoneMessage(*FCallStack.back().Action, FCallStack.back().LogTitle);
  }
}

}  // namespace Orvane
