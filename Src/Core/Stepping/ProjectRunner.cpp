/*
 * Runs a project's task on a thread of its own and brings the news back through the main queue.
 * SetProject creates the task and the thread, Send turns a command into a new run or an order to
 * the stepper, and RunTask reports errors and the end by Tell. The main queue must be pumped, as
 * Pump does: only then is the task switched off, and only then can another run begin.
 */
#include "Core/Stepping/ProjectRunner.h"

#include "Core/Project/Project.h"
#include "Core/Scripting/Managed/AssemblyCache.h"
#include "Core/Targets/TargetCollection.h"

namespace Orvane {

void TProjectRunner::SetProject(const Ref<IPMApplicationInstance>& application,
                                const Ref<TPMProject>& project) {
  Shutdown();
  if (!application || !project) return;
  FTask = Make<TProjectTask>(application, project, FStepper);
  FProject = project;
  // A new flag for each project: news still queued for an earlier one holds the old flag, which
  // stays false.
  FIsListening = std::make_shared<bool>(true);
  FRunThread.emplace("CentralProcess");
  ProjectTargetUpdated();
}

// The flag goes off first, so that queued news is dropped. The order thread goes before the run
// thread, to which its orders post, and the task is released after both because RunTask uses it.
void TProjectRunner::Shutdown() {
  if (!FTask) return;
  *FIsListening = false;
  Stop();
  TerminateAction();
  FOrderThread.reset();
  FRunThread.reset();
  FTargetsToRun.clear();
  FTask = nullptr;
  FProject = nullptr;
}

void TProjectRunner::SetTargetsToRun(const std::vector<Text>& targetIDs) {
  // Collected apart, so that an unknown ID raises without changing the earlier choice.
  std::vector<Ref<TTarget>> targets;
  for (auto& id : targetIDs) {
    auto target = FProject->GetActionLists()->GetListByTargetID(id);
    if (!target) throw Exception(Concat({u"Target [", id, u"] not found in project"}));
    targets.push_back(target);
  }
  FTargetsToRun = std::move(targets);
}

void TProjectRunner::ProjectTargetUpdated() {
  if (FTask && GetState().IsStopped) FStepper->SetNextAction(FTask->GetFirstAction());
}

// Until the host has heard of a run's end, the run counts as ending: the next one can't begin before
// OnCompleted.
TSummaryState TProjectRunner::GetState() const {
  const TSummaryState state = FTask ? FStepper->GetSummaryState() : TSummaryState();
  return state.IsStopped && FTask->GetIsOn() ? TSummaryState() : state;
}

void TProjectRunner::Send(TSteppingCommand command) {
  if (!FTask) return;
  const TSummaryState state = GetState();
  if (command == TSteppingCommand::StepInto && !state.CanStepInto) return;
  const bool isStopped = state.IsStopped;
  // A command with a step mode starts a run when stopped and otherwise goes straight to the
  // stepper, as Pause does. Others are posted to the order thread, and only during a run.
  if (auto mode = StepModeOf(command); mode && isStopped) Start(*mode);
  else if (mode || command == TSteppingCommand::Pause) FStepper->SendCommand(command);
  else if (!isStopped) PostOrder([this, command] { FStepper->SendCommand(command); });
}

void TProjectRunner::PostOrder(std::function<void()> order) {
  if (!FOrderThread) FOrderThread.emplace("ProjectRunner");
  FOrderThread->Post(std::move(order));
}

void TProjectRunner::Start(TSteppingMode mode) {
  if (!FTask->GetSetupDone())
    FTargetsToRun.empty() ? FTask->SetupForRun() : FTask->SetupForRunTargets(FTargetsToRun);
  // Set before the thread gets any work, so that the run counts as not stopped from here on.
  FTask->SetIsOn(true);
  FStepper->BeginRun(mode);
  auto begin = [this] {
    FStepper->GetCancellationToken()->Clear();  // what was ordered until now was meant for an earlier run
    FRunThread->Post([this] { RunTask(); });
  };
  // Goes through the order thread if there is one, behind orders already waiting there. Clearing
  // the token earlier would let such an order hit the new run.
  FOrderThread ? FOrderThread->Post(begin) : begin();
}

void TProjectRunner::RunTask() {
  std::exception_ptr error;
  try {
    FTask->Run();
  } catch (...) {
    // Kept rather than let out, because the steps below must also follow a failed run.
    error = std::current_exception();
  }
  CoreAssemblyCache().BuildFinished();
  FStepper->SetNextAction(FTask->GetFirstAction());
  FStepper->EndRun();
  if (error) Tell([error] { std::rethrow_exception(error); });
  Tell([this] {
    // Comes before the callback, so that the host can start the next run from it.
    FTask->SetIsOn(false);
    if (FOnCompleted) FOnCompleted(*this);
  });
}

void TProjectRunner::Tell(std::function<void()> news) {
  // The flag is shared by value, so it can be checked before anything of this object is touched.
  // An exception from the news is kept for Pump to raise.
  MainQueue::Post([this, isListening = FIsListening, news = std::move(news)] {
    if (!*isListening) return;
    try {
      news();
    } catch (...) {
      FError = std::current_exception();
    }
  });
}

void TProjectRunner::Pump(int64_t milliseconds) {
  // Another wait on this thread may already have taken the news of a change.
  MainQueue::Pump(GetState() == FToldState ? milliseconds : 0);
  const TSummaryState state = GetState();
  // The new state is stored before the callback, so a Pump called within it doesn't announce the
  // same change again.
  if (state != std::exchange(FToldState, state) && FOnStateChanged) FOnStateChanged(*this);
  if (auto error = std::exchange(FError, nullptr)) std::rethrow_exception(error);
}

}  // namespace Orvane
