#include "Core/BuiltInActions/Async/ParallelGroupAction.h"

#include "Core/Actions/ActionContext.h"
#include "Core/BuiltInActions/Async/Branches.h"
#include "Runtime/Finally.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

// Actions that belong to others around them, which a branch doesn't have.
constexpr TSet<TPMActionType> PartsOfBlocks{
    TPMActionType::atTryAction, TPMActionType::atCatchAction, TPMActionType::atFinallyAction,
    TPMActionType::atEndAction, TPMActionType::atElseAction,  TPMActionType::atExitActionListAction};

Ref<TPMAction> FindBannedFromBranches(const TPMAction& parent) {
  for (auto& child : parent.GetChildActions()) {
    if (!child->CanRunUnderAsync()) return child;
    if (auto found = FindBannedFromBranches(*child)) return found;
  }
  return nullptr;
}

void AppendTo(Text& list, TextView separator, const Text& text) {
  if (!list.empty()) list += separator;
  list += text;
}

}  // namespace

void TPMParallelGroupAction::Describe(ClassBuilder<TPMParallelGroupAction>& c) {
  using T = TPMParallelGroupAction;
  c.Base<TGroupAction>().StoredAs(u"action.group.parallel").Title(u"ASync Action Group");
  c.HelpPage(5280, u"Async.html").Keywords(u"Parallel Thread Multiple");
  c.Published(u"DisableAsync", &T::FDisableAsync).Default();
  c.Published(u"LimitThreads", &T::FLimitThreads).Default();
  c.Published(u"MaxThreads", &T::FMaxThreads, &T::SetMaxThreads).Default();
  c.Published(u"ThreadStartDelayMs", &T::FThreadStartDelayMs).Default();
  c.Computed<int32_t>(
       u"ThreadStartDelay", [](const T& group) { return int32_t(group.FThreadStartDelayMs / 1000); },
       [](T& group, int32_t seconds) { group.FThreadStartDelayMs = uint32_t(std::max(seconds, 0)) * 1000; })
      .NotStored();
  c.Help({u"DisableAsync=Runs the actions one after the other",
          u"LimitThreads=Runs no more than Max Threads actions at the same time; the next one starts when "
          u"one ends",
          u"MaxThreads=How many actions may run at the same time, 2 at least",
          u"ThreadStartDelayMs=The time to wait (ms) after the start of each of the first actions"});
}

TPMParallelGroupAction::TPMParallelGroupAction() {
  GetVariableNameSpace()->SetName(u"Async Group");
  SetCanTerminate(true);
}

Text TPMParallelGroupAction::GetFormattedDescription() const {
  if (FDisableAsync) return GetActionName() + u" [Async Disabled]";
  std::vector<Text> settings;
  if (FLimitThreads) settings.push_back(u"Thread Limit: " + IntToText(FMaxThreads));
  if (FThreadStartDelayMs > 0)
    settings.push_back(Concat({u"Delay Start: ", UIntToText(FThreadStartDelayMs), u"ms"}));
  return settings.empty() ? GetActionName() : Concat({GetActionName(), u" [", Join(settings, u", "), u"]"});
}

// ---- The run ----

bool TPMParallelGroupAction::Execute() {
  FHasRunBranches = false;
  FBranchErrors = FFailedActions = {};
  CheckChildren();
  const bool isSteppedInto = GetActionContext()->GetStepper()->GetStepMode() == TSteppingMode::SteppingInto;
  if (isSteppedInto || FDisableAsync) {
    LogInfo(u"Async disabled - running child actions sequentially");
    return true;
  }
  LogSettings();
  FHasRunBranches = true;
  return RunBranches();
}

void TPMParallelGroupAction::CheckChildren() {
  bool isFine = true;
  for (auto& child : GetChildActions()) {
    if (!PartsOfBlocks.Contains(child->GetActionType())) continue;
    LogError(u"Action : ", child->GetDescription(), u" - cannot be an immediate child of an async group!");
    isFine = false;
  }
  if (!isFine) Fail();
  if (auto banned = FindBannedFromBranches(*this)) {
    LogError(u"Action : ", banned->GetDescription(), u" - cannot run under async groups!");
    Fail(u"Unsupported actions found under ASync action group.");
  }
}

void TPMParallelGroupAction::LogSettings() {
  LogInfo(u"Running child actions asynchronously");
  if (FLimitThreads) LogInfo(u"Thread Limit: ", IntToText(FMaxThreads));
  if (FThreadStartDelayMs > 0) LogInfo(u"Delay Start: ", UIntToText(FThreadStartDelayMs), u"ms");
}

std::vector<Ref<TPMAction>> TPMParallelGroupAction::GetRunableChildren() const {
  std::vector<Ref<TPMAction>> children = GetChildActions();
  std::erase_if(children, [](auto& child) { return !child->GetIsRunable(); });
  return children;
}

bool TPMParallelGroupAction::RunBranches() {
  ResetChildrenAtRuntime(false);  // an earlier run may have left loops in the middle
  const auto actions = GetRunableChildren();
  const size_t limit = FLimitThreads ? size_t(std::max(FMaxThreads, 1)) : actions.size();
  auto branches = std::make_shared<TBranches>(*this, actions);
  SetBranches(branches);
  const Finally ended([this] { SetBranches(nullptr); });
  if (!IsStopSignalled() && !IsTerminated())  // later, the branches hear of it
    branches->Run(std::min(limit, actions.size()), FThreadStartDelayMs);
  return TakeResults(*branches);
}

bool TPMParallelGroupAction::TakeResults(const TBranches& branches) {
  bool result = true, isStopped = false;
  for (auto& branch : branches.GetBranches()) {
    isStopped |= branch.Result.IsStopped;
    if (branch.Result.Succeeded) continue;
    result = false;
    AppendTo(FBranchErrors, u"\r\n\r\n", branch.Result.Errors);
    AppendTo(FFailedActions, u"\r\n\n\n", branch.Result.ErrorActionDescription);
  }
  if (IsStopSignalled() || IsTerminated()) return false;
  if (!isStopped) return result;
  GetActionContext()->StopBuild(result);
  return true;  // the run sees to the stop itself
}

// ---- Orders ----

void TPMParallelGroupAction::StopSignalled() {
  TGroupAction::StopSignalled();
  Interrupt(TSteppingCommand::Stop);
}

void TPMParallelGroupAction::TerminateAction() {
  TGroupAction::TerminateAction();
  Interrupt(TSteppingCommand::TerminateAction);
}

void TPMParallelGroupAction::Interrupt(TSteppingCommand how) {
  std::unique_lock lock(FBranchesLock);
  const auto branches = FBranches;
  lock.unlock();
  if (branches) branches->Interrupt(how);
}

void TPMParallelGroupAction::SetBranches(const std::shared_ptr<TBranches>& value) {
  std::lock_guard lock(FBranchesLock);
  FBranches = value;
}

bool TPMParallelGroupAction::RunsBranches() const {
  std::lock_guard lock(FBranchesLock);
  return bool(FBranches);
}

// ---- The way ----

Ref<TPMAction> TPMParallelGroupAction::GetNextAction(TPMAction& from) {
  const bool isEndOfBranch = &from != this && RunsBranches();
  return isEndOfBranch ? nullptr : TGroupAction::GetNextAction(from);
}

TPMNextAction TPMParallelGroupAction::GetNextActionSource(TPMNextActionSourceState /*state*/,
                                                          TPMNextAction proposed) {
  return FHasRunBranches ? TPMNextAction::naDelegateToParent : proposed;
}

// ---- Errors ----

Text TPMParallelGroupAction::GetErrors() const {
  return FBranchErrors.empty() ? TGroupAction::GetErrors() : FBranchErrors;
}

Text TPMParallelGroupAction::GetErrorActionDescription() const {
  return FFailedActions.empty() ? TGroupAction::GetErrorActionDescription() : FFailedActions;
}

}  // namespace Orvane
