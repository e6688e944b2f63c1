#include "Core/Stepping/ProjectRunner.h"

#include "Core/Project/Project.h"
#include "Core/Stepping/TargetCollection.h"

namespace Orvane {

TProjectRunner::TProjectRunner() { FStepper->SetOnStateChanged(MainQueue::WakeUp); }

void TProjectRunner::SetProject(const Ref<IPMApplicationInstance>& application, const Ref<IPMProject>& project) {
  Shutdown();
  if (!application || !project) return;
  FTask = Make<TProjectTask>(application, project, FStepper);
  FProject = project;
  FIsListening = std::make_shared<bool>(true);
  FCommands.emplace("ProjectRunner");
  FRun.emplace("CentralProcess");
  ProjectTargetUpdated();
}

void TProjectRunner::Shutdown() {
  if (!FTask) return;
  *FIsListening = false;
  Stop();
  TerminateAction();
  FCommands.reset();
  FRun.reset();
  FTargetsToRun.clear();
  FTask = nullptr;
  FProject = nullptr;
}

void TProjectRunner::SetTargetsToRun(const std::vector<Text>& targetIDs) {
  std::vector<Ref<ITarget>> targets;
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

void TProjectRunner::Send(TSteppingCommand command) {
  if (!FTask) return;
  FCommands->Post([this, command, targets = FTargetsToRun] {
    if (!FStepper->GetSummaryState().IsStopped) FStepper->SendCommand(command);
    else if (command == TSteppingCommand::Run) Start(TSteppingMode::None, targets);
    else if (command == TSteppingCommand::StepOver) Start(TSteppingMode::SteppingOver, targets);
    else if (command == TSteppingCommand::StepInto) Start(TSteppingMode::SteppingInto, targets);
  });
}

void TProjectRunner::Start(TSteppingMode mode, const std::vector<Ref<ITarget>>& targets) {
  if (!FTask->GetSetupDone()) targets.empty() ? FTask->SetupForRun() : FTask->SetupForRunTargets(targets);
  FStepper->BeginRun(mode);
  FRun->Post([this] { RunTask(); });
}

void TProjectRunner::RunTask() {
  std::exception_ptr error;
  try {
    FTask->Run();
  } catch (...) {
    error = std::current_exception();
  }
  FStepper->SetNextAction(FTask->GetFirstAction());
  FStepper->EndRun();
  if (error) Tell([error] { std::rethrow_exception(error); });
  Tell([this] {
    if (FOnCompleted) FOnCompleted(*this);
  });
}

void TProjectRunner::Tell(std::function<void()> news) {
  MainQueue::Post([isListening = FIsListening, news = std::move(news)] {
    if (*isListening) news();
  });
}

}  // namespace Orvane
