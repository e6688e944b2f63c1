#pragma once

#include "Core/Actions/Forward.h"
#include "Core/Stepping/Forward.h"
#include "Core/Utils/Types.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"
#include "Runtime/Threads.h"

#include <mutex>
#include <optional>

namespace Orvane {

// How a run stands, and which commands it takes.
struct TSummaryState {
  // None of these while it steps, or is about to pause or to end.
  bool IsStopped = false, IsRunning = false, IsWaiting = false;
  bool CanRun = false, CanStepOver = false, CanStepInto = false;
  bool CanPause = false, CanStop = false, CanTerminateAction = false, CanSkipPauseInterval = false;
  // Counts the waits, so that a host hears of each, even if the run has only been at work for a moment.
  uint32_t WaitNumber = 0;

  bool operator==(const TSummaryState&) const = default;
};

std::optional<TSteppingMode> StepModeOf(TSteppingCommand command);  // null unless it lets a run go on

// Steers one thread of a run: it passes the commands of the host to the runner of targets, which asks it
// before each action, and to the actions that are at work. Where actions run further targets, these are
// steered by it as well.
class TStepper : public TObject {
public:
  // The method is called whenever the state has changed, on any thread.
  explicit TStepper(std::function<void()> onStateChanged = {}) : FOnStateChanged(std::move(onStateChanged)) {}
  explicit TStepper(const Ref<TStepper>& run);  // for a branch beside others: what stops the run stops it too

  // ---- Commands, from any thread. One that doesn't fit the state is dropped. ----

  void SendCommand(TSteppingCommand command);

  TSummaryState GetSummaryState() const;
  Ref<TPMAction> GetNextAction() const;  // see TProjectRunner::GetNextAction

  // ---- For whoever starts runs on its thread ----

  void BeginRun(TSteppingMode mode);  // a step stops before the very first action
  void EndRun();
  void SetNextAction(const Ref<TPMAction>& value);  // with which the next run will begin

  // ---- For the runner, on the thread of the run ----

  // The mode of the latest command to go on.
  TSteppingMode GetStepMode() const;
  bool IsInterrupted() const { return FInterrupted->IsStopped(); }  // by the user: nothing further is run
  // Set when the run is interrupted, and cleared before the next one. Waits that must end with it wait on it.
  const std::shared_ptr<StopSignal>& GetCancellationToken() const { return FInterrupted; }

  bool MustPause() const;  // before the next action, by a command
  bool WaitForCommand(const Ref<TPMAction>& nextAction);  // false: the run was interrupted
  void CanTerminateChanged(TPMAction& action);

  // The action is at work, and hears of commands, for as long as this lives. When it runs a target, the
  // actions of that come on top.
  class TExecution {
  public:
    TExecution(TStepper& stepper, TPMAction& action);
    TExecution(const TExecution&) = delete;
    ~TExecution();

  private:
    TStepper& FStepper;
  };

  // ---- For a debugger that shows included projects. These are called on the main thread. ----

  std::function<Ref<IPMApplicationInstance>(const Text& projectFile,
                                            const Ref<IPMApplicationInstance>& parent, bool useLogFile,
                                            bool hookNamespace)>
      OnOpenProject;
  // The included project has ended. A debugger that still shows it makes it a project of its own.
  std::function<bool(const Text& projectFile, const Text& parentProjectFile)> OnReleaseProject;
  std::function<void(const Ref<IPMApplicationInstance>& application)> OnProjectReady;

  // Null, or false, when nobody takes part.
  Ref<IPMApplicationInstance> OpenProject(const Text& projectFile, const Ref<IPMApplicationInstance>& parent,
                                          bool useLogFile, bool hookNamespace) const;
  bool ReleaseProject(const IPMApplicationInstance& application, const IPMApplicationInstance& parent) const;
  void ProjectReady(const Ref<IPMApplicationInstance>& application) const;

private:
  using TActions = std::vector<Ref<TPMAction>>;
  TActions GetExecuting() const;
  void GoOn(TSteppingMode mode);
  void Pause();
  void Stop();
  void TerminateAction();
  void Terminate(TPMAction& action);
  void SkipPauseInterval();
  void ReportState();

  const std::shared_ptr<StopSignal> FInterrupted = std::make_shared<StopSignal>();
  std::optional<StopSignal::Echo> FInterruptedWithRun;
  Ref<TStepper> FRun;
  Event FGoOn{Event::Reset::Manual};
  const std::function<void()> FOnStateChanged;

  // Held while actions are told to end. No action leaves before it has heard, or its answer would stand
  // behind its own end in the log.
  std::recursive_timed_mutex FTelling;
  mutable std::mutex FLock;  // guards all below
  TTargetState FState = TTargetState::asStopped;
  TSteppingMode FStepMode = TSteppingMode::None;
  size_t FStepDepth = 0;  // how many actions were at work when the latest step was ordered
  bool FPauseRequested = false;
  uint32_t FWaitCount = 0;
  Ref<TPMAction> FNextAction;  // while the run is stopped or waits
  TActions FExecuting;  // the innermost one last
  const TPMAction* FToTerminate = nullptr;  // as soon as it can be

  std::mutex FReportLock;  // so that of two reports the later one has the later state
  TSummaryState FReported;
};

}  // namespace Orvane
