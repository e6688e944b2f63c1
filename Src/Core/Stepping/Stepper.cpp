/*
 * Lets commands from any thread steer the thread of a run. That thread asks MustPause before an
 * action, sits in WaitForCommand if so, and keeps a TExecution while the action works, which makes
 * FExecuting a stack of the actions under way. Commands change the state and set FGoOn, or signal
 * FInterrupted and speak to the actions on the stack. FLock isn't recursive, so actions are told
 * and ReportState is called without it. Where FTelling is needed too, it is taken before FLock.
 */
#include "Core/Stepping/Stepper.h"

#include "Core/Actions/Action.h"
#include "Core/Scripting/ScriptEngineProvider.h"
#include "Core/Stepping/ApplicationInstance.h"

#include <chrono>

namespace Orvane {
namespace {

// An action that fails to take the order must not keep it from the others.
void Tell(TPMAction& action, void (TPMAction::*order)()) {
  try {
    (action.*order)();
  } catch (const std::exception&) {
  }
}

void TellToStop(TPMAction& action) {
  if (!action.IsStopSignalled()) Tell(action, &TPMAction::StopSignalled);
}

TSummaryState SummarizeIdle(TTargetState state, const TPMAction* next) {
  TPMActionType type = next ? next->GetActionType() : TPMActionType::atStandardAction;
  // Only these types run further actions outside the tree.
  bool isCall = type == TPMActionType::atAsyncAction || type == TPMActionType::atRunActionListAction ||
                type == TPMActionType::atIncludeProjectAction;
  return {.IsStopped = state == TTargetState::asStopped,
          .IsWaiting = state == TTargetState::asPaused,
          .CanRun = true,
          .CanStepOver = next != nullptr,
          .CanStepInto = isCall,
          .CanStop = state == TTargetState::asPaused};
}

TSummaryState SummarizeActive(TTargetState state, const TPMAction* current, bool isInterrupted) {
  bool isAsync = current && current->GetActionType() == TPMActionType::atAsyncAction;
  // Covers running, stepping and pausing, but IsRunning is true for the first alone. An
  // interrupted run takes neither a pause nor another stop.
  return {.IsRunning = state == TTargetState::asRunning && !isInterrupted,
          .CanPause = state != TTargetState::asPausing && !isAsync && !isInterrupted,
          .CanStop = !isInterrupted,
          .CanTerminateAction = current && (current->GetCanTerminate() ||
                                            ScriptEngineProvider().IsRunningScriptOf(*current)),
          .CanSkipPauseInterval = current && current->CanSkipPause()};
}

}  // namespace

TStepper::TStepper(const Ref<TStepper>& run) : FRun(run) {
  // A branch has its own state and stack but no callback, so its ReportState does nothing.
  FInterruptedWithRun.emplace(*run->FInterrupted, *FInterrupted);
}

// ---- Runs ----

void TStepper::BeginRun(TSteppingMode mode) {
  {
    std::lock_guard lock(FLock);
    FState = TTargetState::asRunning;
    FStepMode = mode;
    FStepDepth = 0;
    // Makes MustPause true before the first action; WaitForCommand clears it again.
    FPauseRequested = mode != TSteppingMode::None;
  }
  ReportState();
}

void TStepper::EndRun() {
  {
    std::lock_guard lock(FLock);
    FState = TTargetState::asStopped;
  }
  ReportState();
}

void TStepper::SetNextAction(const Ref<TPMAction>& value) {
  {
    std::lock_guard lock(FLock);
    FNextAction = value;
  }
  ReportState();
}

TSteppingMode TStepper::GetStepMode() const {
  std::lock_guard lock(FLock);
  return FStepMode;
}

bool TStepper::MustPause() const {
  std::lock_guard lock(FLock);
  // A step over ordered with one action at work sets FStepDepth to 1. Inside a target that the
  // stepped action runs, two are at work and the run goes on. The next sibling sees one and
  // pauses, as does an action further out, which sees none.
  return FPauseRequested || FStepMode == TSteppingMode::SteppingInto ||
         (FStepMode == TSteppingMode::SteppingOver && FExecuting.size() <= FStepDepth);
}

bool TStepper::WaitForCommand(const Ref<TPMAction>& nextAction) {
  {
    std::lock_guard lock(FLock);
    FState = TTargetState::asPaused;
    FWaitCount++;
    FNextAction = nextAction;
    FPauseRequested = false;
    // Cleared under the same lock that sets asPaused. GoOn sets the event only in that state and
    // under FLock, so a command for this wait can't be wiped out here.
    FGoOn.Clear();
  }
  ReportState();
  // If a command to go on and a stop come together, the second check lets the stop win.
  return FInterrupted->WaitUnlessStopped(FGoOn) && !IsInterrupted();
}

TStepper::TExecution::TExecution(TStepper& stepper, TPMAction& action) : FStepper(stepper) {
  {
    std::lock_guard lock(stepper.FLock);
    // Stop signals first and copies the stack afterwards. An action pushed before the copy is told
    // by Stop; one pushed later finds the signal set below. If both happen, TellToStop passes over
    // an action that already knows.
    stepper.FExecuting.push_back(&action);
  }
  // From now on, an interruption is told to the action; this is for one that came a moment ago.
  if (stepper.IsInterrupted()) TellToStop(action);
  stepper.ReportState();
}

TStepper::TExecution::~TExecution() {
  Ref<TPMAction> ended;  // its last reference may go here, but not under the locks
  // A script or a log that hangs on what the action says must not hold up the run for good. The thread sanitizer
  // knows only waits by the system clock.
  const std::unique_lock telling(FStepper.FTelling, std::chrono::system_clock::now() + std::chrono::seconds(2));
  std::lock_guard lock(FStepper.FLock);
  // Takes whatever is on top, so executions must end in the reverse order of their beginning.
  ended = std::move(FStepper.FExecuting.back());
  FStepper.FExecuting.pop_back();
  // This pointer holds no reference. Left standing, it could match a later action at the same
  // address.
  if (FStepper.FToTerminate == ended.Get()) FStepper.FToTerminate = nullptr;
}

TStepper::TActions TStepper::GetExecuting() const {
  std::lock_guard lock(FLock);
  return FExecuting;
}

// ---- Commands ----

std::optional<TSteppingMode> StepModeOf(TSteppingCommand command) {
  switch (command) {
    case TSteppingCommand::Run: return TSteppingMode::None;
    case TSteppingCommand::StepOver: return TSteppingMode::SteppingOver;
    case TSteppingCommand::StepInto: return TSteppingMode::SteppingInto;
    default: return std::nullopt;
  }
}

void TStepper::SendCommand(TSteppingCommand command) {
  if (auto mode = StepModeOf(command)) return GoOn(*mode);
  switch (command) {
    case TSteppingCommand::Pause: return Pause();
    case TSteppingCommand::Stop: return Stop();
    case TSteppingCommand::TerminateAction: return TerminateAction();
    case TSteppingCommand::SkipPauseInterval: return SkipPauseInterval();
    default: break;
  }
}

void TStepper::GoOn(TSteppingMode mode) {
  {
    std::lock_guard lock(FLock);
    if (FState != TTargetState::asPaused) return;
    FState = mode == TSteppingMode::None ? TTargetState::asRunning : TTargetState::asStepping;
    FStepMode = mode;
    FStepDepth = FExecuting.size();
    FGoOn.Set();
  }
  ReportState();
}

void TStepper::Pause() {
  if (!GetSummaryState().CanPause) return;
  {
    std::lock_guard lock(FLock);
    // The state may have changed since the summary was taken, which was done under an earlier
    // lock.
    if (FState != TTargetState::asRunning && FState != TTargetState::asStepping) return;
    FPauseRequested = true;
    FState = TTargetState::asPausing;
  }
  ReportState();
}

void TStepper::Stop() {
  FInterrupted->Stop();
  std::lock_guard telling(FTelling);
  TActions executing = GetExecuting();
  for (; !executing.empty(); executing.pop_back()) TellToStop(*executing.back());
  ReportState();
}

void TStepper::TerminateAction() {
  Ref<TPMAction> action;
  {
    std::lock_guard lock(FLock);
    if (FExecuting.empty() || FState == TTargetState::asPaused) return;
    action = FExecuting.back();
    // Stays noted if the action can't be terminated yet; CanTerminateChanged then tries again.
    FToTerminate = action.Get();
  }
  Terminate(*action);
}

void TStepper::CanTerminateChanged(TPMAction& action) {
  Terminate(action);
  ReportState();
}

// Terminates the action if that was ordered and is possible, and only once.
void TStepper::Terminate(TPMAction& action) {
  if (std::lock_guard lock(FLock); FToTerminate != &action) return;  // most often: nobody is to wait then
  if (!ScriptEngineProvider().InterruptScriptOf(action) && !action.GetCanTerminate()) return;
  std::lock_guard telling(FTelling);
  TActions executing;
  {
    std::lock_guard lock(FLock);
    // While this thread waited for FTelling, the action may have ended or another thread may have
    // terminated it. Clearing the pointer under the lock lets only one caller go on.
    if (FToTerminate != &action) return;
    FToTerminate = nullptr;
    executing = FExecuting;
  }
  // Terminating an action ends the whole run. With A, B and C on the stack and C to be terminated,
  // C gets TerminateAction, then B and A are told to stop.
  FInterrupted->Stop();
  for (; !executing.empty(); executing.pop_back()) {
    if (executing.back() == &action) Tell(action, &TPMAction::TerminateAction);
    else TellToStop(*executing.back());
  }
  ReportState();
}

void TStepper::SkipPauseInterval() {
  if (TActions executing = GetExecuting(); !executing.empty()) Tell(*executing.back(), &TPMAction::SkipPause);
}

// ---- State ----

TSummaryState TStepper::GetSummaryState() const {
  using enum TTargetState;
  TTargetState state;
  uint32_t waitCount;
  Ref<TPMAction> next, current;
  {
    // Takes one consistent picture, with references that keep the actions alive. They are
    // questioned after the lock is released, so a call back into the stepper wouldn't block.
    std::lock_guard lock(FLock);
    state = FState;
    waitCount = FWaitCount;
    next = FNextAction;
    if (!FExecuting.empty()) current = FExecuting.back();
  }
  const bool isIdle = state == asStopped || state == asPaused;
  TSummaryState summary =
      isIdle ? SummarizeIdle(state, next.Get()) : SummarizeActive(state, current.Get(), IsInterrupted());
  if (summary.IsWaiting) summary.WaitNumber = waitCount;
  return summary;
}

Ref<TPMAction> TStepper::GetNextAction() const {
  std::lock_guard lock(FLock);
  const bool isIdle = FState == TTargetState::asStopped || FState == TTargetState::asPaused;
  // FNextAction isn't cleared when a run goes on, so the state decides whether it still counts.
  return isIdle ? FNextAction : nullptr;
}

void TStepper::ReportState() {
  if (!FOnStateChanged) return;
  {
    std::lock_guard lock(FReportLock);
    const TSummaryState state = GetSummaryState();
    // Stores the new state and compares it with the one before in a single step. The callback
    // below runs without FReportLock and may thus ask for the state.
    if (state == std::exchange(FReported, state)) return;
  }
  FOnStateChanged();
}

// ---- Included projects ----

Ref<IPMApplicationInstance> TStepper::OpenProject(const Text& projectFile,
                                                  const Ref<IPMApplicationInstance>& parent, bool useLogFile,
                                                  bool hookNamespace) const {
  Ref<IPMApplicationInstance> opened;
  // The lambda can capture locals by reference because this call waits for it. The run stands
  // still here until the main thread has taken its turn.
  if (OnOpenProject)
    MainQueue::RunAndWait([&] { opened = OnOpenProject(projectFile, parent, useLogFile, hookNamespace); });
  return opened;
}

bool TStepper::ReleaseProject(const IPMApplicationInstance& application,
                              const IPMApplicationInstance& parent) const {
  bool isReleased = false;
  if (OnReleaseProject)
    MainQueue::RunAndWait([&] {
      isReleased = OnReleaseProject(application.GetProjectFileName(), parent.GetProjectFileName());
    });
  return isReleased;
}

void TStepper::ProjectReady(const Ref<IPMApplicationInstance>& application) const {
  if (OnProjectReady) MainQueue::RunAndWait([&] { OnProjectReady(application); });
}

}  // namespace Orvane
