#include "Core/BuiltInActions/Async/Branches.h"

#include "Core/Actions/Action.h"
#include "Core/Targets/Target.h"
#include "Runtime/WorkerThread.h"

namespace Orvane {
namespace {

TRunSettings SettingsForBranchesOf(const TPMAction& group) {
  TRunSettings settings = TRunSettings::ForCallFrom(group);
  settings.IsAsync = true;
  settings.EnableBreakPoints = false;
  return settings;
}

// For the log, a branch is a part of the target that the group is in.
Ref<TTarget> MakePartOf(const TTarget& target, const Ref<TVariableNamespace>& variables) {
  auto part = Make<TTarget>(target.GetTargetID(), variables);
  part->SetObjectID(target.GetObjectID());
  part->SetRunInstance(target.GetRunInstance());
  return part;
}

}  // namespace

TBranches::TBranches(TPMAction& group, const std::vector<Ref<TPMAction>>& actions)
    : FGroup(group),
      FSettings(SettingsForBranchesOf(group)),
      FCaller(group.GetActionContext()->GetCurrentActionList()) {
  for (auto& action : actions) FBranches.push_back({action, Make<TStepper>(FSettings.Stepper)});
}

void TBranches::Run(size_t threadCount, uint32_t startDelay) {
  FNext = threadCount;
  std::deque<WorkerThread> threads;  // which end here
  for (size_t first = 0; first < threadCount; first++) {
    threads.emplace_back("Branch").Post([this, first] {
      for (size_t i = first; i < FBranches.size(); i = FNext++) RunBranch(FBranches[i]);
    });
    if (startDelay > 0 && !FGroup.Sleep(startDelay)) return;
  }
}

void TBranches::RunBranch(TBranch& branch) {
  const Environment::TLayer asInGroup(nullptr, FEnvironment);
  try {
    TRunSettings settings = FSettings;
    settings.Stepper = branch.Stepper;
    auto target = MakePartOf(*FCaller, FGroup.GetVariableNameSpace());
    branch.Result = Make<TTargetRunner>(settings, target)->Run(branch.Action);
  } catch (const std::exception& error) {
    const Text message = MessageOf(error);
    FGroup.LogError(message);
    branch.Result = {
        .Succeeded = false, .ErrorActionDescription = branch.Action->GetDescription(), .Errors = message};
  }
}

void TBranches::Interrupt(TSteppingCommand how) {
  for (auto& branch : FBranches) {
    branch.Stepper->GetCancellationToken()->Stop();  // it may be between two actions
    branch.Stepper->SendCommand(how);
  }
}

}  // namespace Orvane
