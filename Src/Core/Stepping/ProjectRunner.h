#pragma once

#include "Core/Stepping/ProjectTask.h"
#include "Core/Stepping/Stepper.h"
#include "Runtime/WorkerThread.h"

namespace Orvane {

// What a host runs a project with. All of it is for the main thread, which must pump while there is a run:
//
//   TProjectRunner runner;
//   runner.SetOnCompleted([&](auto&) { done = true; });
//   runner.SetProject(application, project);
//   runner.GetProjectTask()->Reset();
//   runner.Run();
//   while (!done) runner.Pump(Forever);
class TProjectRunner {
public:
  using TNotify = std::function<void(TProjectRunner& sender)>;

  TProjectRunner() = default;
  TProjectRunner(const TProjectRunner&) = delete;
  ~TProjectRunner() { Shutdown(); }

  // Both are called by Pump: when a run has ended, and when the state isn't what it was.
  void SetOnCompleted(TNotify value) { FOnCompleted = std::move(value); }
  void SetOnStateChanged(TNotify value) { FOnStateChanged = std::move(value); }
  const Ref<TStepper>& GetStepper() const { return FStepper; }

  // Null lets go of the present project. Its run is stopped first.
  void SetProject(const Ref<IPMApplicationInstance>& application, const Ref<TPMProject>& project);
  const Ref<TProjectTask>& GetProjectTask() const { return FTask; }  // null without a project
  // For runs that aren't set up otherwise; without any, the default target runs. Raises for an unknown ID.
  void SetTargetsToRun(const std::vector<Text>& targetIDs);
  void ProjectTargetUpdated();  // the actions of the project have changed

  // ---- Commands. They return at once; one that doesn't fit the state does nothing. ----

  void Run() { Send(TSteppingCommand::Run); }
  void StepOver() { Send(TSteppingCommand::StepOver); }
  void StepInto() { Send(TSteppingCommand::StepInto); }
  void Pause() { Send(TSteppingCommand::Pause); }
  void Stop() { Send(TSteppingCommand::Stop); }
  void TerminateAction() { Send(TSteppingCommand::TerminateAction); }
  void SkipPauseInterval() { Send(TSteppingCommand::SkipPauseInterval); }

  TSummaryState GetState() const;
  // The action before which the run waits, or with which the next run begins; null while a run is at work.
  // Selected actions run as copies, which have the IDs of the originals.
  Ref<TPMAction> GetNextAction() const { return FTask ? FStepper->GetNextAction() : nullptr; }
  bool GetRunResult() const { return FTask && FTask->GetResult().Succeeded; }

  // Waits until something has happened, such as a change of the state, but no longer than this time. Raises
  // errors that have ended the run without being those of an action.
  void Pump(int64_t milliseconds = 0);
  void Shutdown();  // ends a run, too

private:
  void Send(TSteppingCommand command);
  void PostOrder(std::function<void()> order);
  void Start(TSteppingMode mode);
  void RunTask();
  void Tell(std::function<void()> news);

  const Ref<TStepper> FStepper = Make<TStepper>(MainQueue::WakeUp);
  TNotify FOnCompleted, FOnStateChanged;
  TSummaryState FToldState;
  Ref<TPMProject> FProject;
  Ref<TProjectTask> FTask;
  std::vector<Ref<TTarget>> FTargetsToRun;
  std::exception_ptr FError;  // for the next Pump
  std::shared_ptr<bool> FIsListening;  // nobody wants news of a project that was given up

  std::optional<WorkerThread> FRunThread;
  // Tells actions to end; they may take their time over that. There is none before the first order.
  std::optional<WorkerThread> FOrderThread;
};

}  // namespace Orvane
