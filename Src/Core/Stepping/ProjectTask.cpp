/*
 * Plans the runs of a project and carries them out. The setup methods build a plan for SetPlan,
 * which refuses while a run is on and tells the stepper which action comes first. Run takes the
 * targets from that plan, announces the start, lets a dependency runner work through them and
 * announces the end, also after an error. Selected actions run as copies under a proxy project; a
 * plan whose project isn't FProject is therefore dropped after one run.
 */
#include "Core/Stepping/ProjectTask.h"

#include "Core/Actions/Action.h"
#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/Project/Project.h"
#include "Core/Stepping/ApplicationInstance.h"
#include "Core/Stepping/Stepper.h"
#include "Core/Stepping/TargetDependencyRunner.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetParameters.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Finally.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <unordered_set>

namespace Orvane {
namespace {

// The original shows how its copy gets on.
void InjectAll(TPMAction& copy, const Ref<TPMAction>& original) {
  // Both trees are walked in step by index. The copy sets the count, so the original needs at
  // least as many children, in the same order.
  copy.Inject(original);
  for (int32_t i = 0; i < copy.GetChildActionCount(); i++)
    InjectAll(*copy.GetChildAction(i), original->GetChildAction(i));
}

// The actions to copy for a selection: a Try action brings the rest of its block, and no action comes twice.
TPMAction::TChildren ToCopy(const std::vector<Ref<TPMAction>>& selected, bool includeChildren) {
  TPMAction::TChildren actions;
  std::unordered_set<const TPMAction*> known;
  const auto add = [&](const Ref<TPMAction>& action) {
    // With a Try action and its Catch both selected, the Try brings Catch, Finally and End, and
    // the Catch that comes later is already known.
    if (action && known.insert(action.Get()).second) actions.push_back(action);
  };
  for (auto& action : selected) {
    add(action);
    if (action->GetActionType() != TPMActionType::atTryAction) continue;
    const TPMExceptionFrame block(*action);
    for (auto& part : {block.CatchAction, block.FinallyAction, block.EndAction}) add(part);
  }
  // Looks through all ancestors, and known still holds those that are dropped themselves. If A
  // holds B, B holds C and all three are selected, B finds A and C finds B, so A alone is left and
  // brings the others as its children.
  const auto comesWithParent = [&](const Ref<TPMAction>& action) {
    auto parent = action->GetParent();
    while (parent && !known.contains(parent.Get())) parent = parent->GetParent();
    return bool(parent);
  };
  if (includeChildren) std::erase_if(actions, comesWithParent);
  return actions;
}

// Hosts show the error as it is.
[[noreturn]] void ThrowWithoutSecrets(const std::exception& error) {
  const Text message = MessageOf(error);
  // Must be called from a catch block, as the bare throw below passes on the exception at hand
  // with its own type. A message with secrets loses that type and becomes a plain Exception.
  if (TSecretsInSight::AreIn(message)) throw Exception(TSecretsInSight::Hide(message));
  throw;
}

}  // namespace

TProjectTask::TProjectTask(const Ref<IPMApplicationInstance>& application, const Ref<TPMProject>& project,
                           const Ref<TStepper>& stepper)
    : FApplication(application), FProject(project), FStepper(stepper) {}

void TProjectTask::Reset() {
  // Comes first because it raises while a run is on, before anything has been reset.
  SetPlan({});
  FProject->ResetBuildStatus();
  for (TextView name : {u"PMIGNOREDERRORS", u"PMERRORCOUNT", u"PMIGNOREDBUILDERRORS", u"PMBUILDERRORS"})
    FApplication->GetVariableNameSpace()->SetVariableValue(name, 0);
}

// ---- What to run ----

void TProjectTask::SetPlan(TPlan plan) {
  if (FIsOn) throw Exception(u"The project is running");
  FPlan = std::move(plan);
  // For an empty plan, GetFirstAction falls back on the default target.
  FStepper->SetNextAction(GetFirstAction());
}

void TProjectTask::SetupForRun() { SetupForRunTargets({FProject->GetActionLists()->GetStartActionList()}); }

void TProjectTask::SetupForRunTargets(const std::vector<Ref<TTarget>>& targets) {
  TPlan plan{.Targets = targets, .Project = FProject};
  std::erase(plan.Targets, nullptr);  // a project may have no default target
  SetPlan(std::move(plan));
}

void TProjectTask::SetupForRunActionList(const Ref<TTarget>& target) {
  SetupForRunFrom(target, nullptr, TProjectStartMode::smRunSelectedAction);
}

void TProjectTask::SetupForRunFrom(const Ref<TTarget>& target, const Ref<TPMAction>& action,
                                   TProjectStartMode startMode) {
  SetPlan({.Targets = {target}, .FirstAction = action, .StartMode = startMode, .Project = FProject});
}

void TProjectTask::SetupForRunSelected(const Ref<TTarget>& target, const std::vector<Ref<TPMAction>>& actions,
                                       bool includeChildren) {
  // Being another object than FProject, the proxy also tells ForgetSelection that this plan is a
  // selection.
  auto project = Make<TProjectProxy>(FProject);
  auto selection = Make<TTarget>();
  selection->SetProject(project);
  selection->SetObjectID(target->GetObjectID());
  selection->SetTargetID(target->GetTargetID());
  selection->SetListName(includeChildren ? u"Select Actions and Children" : u"Select Actions");
  for (auto& parameter : target->GetParameters()->ToList())
    selection->GetParameters()->AddVariable(parameter->Clone());

  for (auto& action : ToCopy(actions, includeChildren)) {
    auto copy = action->CloneAction(includeChildren, project);
    InjectAll(*copy, action);
    selection->GetRootAction()->AddChildAction(copy);
  }
  SetPlan({.Targets = {selection},
           .StartMode = includeChildren ? TProjectStartMode::smRunSelectedActionAndChildren
                                        : TProjectStartMode::smRunSelectedAction,
           .Project = project,
           .SelectedActions = actions});
}

Ref<TPMAction> TProjectTask::GetFirstAction() const {
  if (FPlan.FirstAction) return FPlan.FirstAction;
  auto target = GetSetupDone() ? FPlan.Targets.front() : FProject->GetActionLists()->GetStartActionList();
  return target ? target->GetRootAction()->GetFirstExcutableChildAction() : nullptr;
}

// ---- Running ----

void TProjectTask::Run() {
  FResult = {};
  std::vector<Ref<TTarget>> targets = FPlan.Targets;
  std::erase_if(targets, [](auto& target) { return !target->HasActions(); });
  // Nothing is announced then, and FResult keeps its initial values. A selection is used up all
  // the same.
  if (targets.empty()) return ForgetSelection();
  FApplication->SetEntryActionListID(targets.front()->GetObjectID());
  const TSecretsInSight secrets;
  // Secrets that variables get later are hidden from then on.
  for (auto& variable : FProject->GetVariables()->AllVariables()) variable->HideSecrets();
  SendStartMessage();
  bool isWhole = false;
  const auto run = [&] {
    try {
      RunTargets(targets);
    } catch (const std::exception& error) {
      ThrowWithoutSecrets(error);
    }
    isWhole = true;
  };
  DoAndEnd(run, [&] {
    // RunTargets may have stored the success of one target before the next one threw. Succeeded is
    // then true but isWhole false, so the end message reports a failure.
    FResult.Succeeded &= isWhole;
    SendEndMessage();
    // Has to follow the end message, which needs FPlan.Project; for a selection, this call empties
    // the plan.
    ForgetSelection();
  });
}

// A selection runs once, whatever its result. The actions take over what their copies have kept for the next
// run.
void TProjectTask::ForgetSelection() {
  if (FPlan.Project == FProject) return;
  // FPlan is replaced directly, since SetPlan would raise while FIsOn is set. The old plan lives
  // until the loop ends, because the range is bound to a member of it.
  for (auto& action : std::exchange(FPlan, {}).SelectedActions) action->LoadDynamicProperties();
}

void TProjectTask::RunTargets(const std::vector<Ref<TTarget>>& targets) {
  TTargetDependencyRunner runner({.Application = FApplication,
                                  .Project = FPlan.Project,
                                  .Stepper = FStepper,
                                  .EnableBreakPoints = FEnableBreakPoints,
                                  .EnableScriptDebugger = FEnableScriptDebugger},
                                 nullptr, FProject->GetVariables());
  for (auto& target : targets) {
    // FResult is overwritten by each target, so in the end it is that of the last one run.
    FResult = runner.Run(target, FParamValues, target == targets.front() ? FPlan.FirstAction : nullptr);
    if (!FResult.Succeeded || FResult.IsStopped) return;
  }
}

void TProjectTask::SendStartMessage() {
  const Text file = FProject->GetFileName();
  auto channel = FApplication->GetActionMessageChannel();
  channel->Send(TCoreBuildStartMessage{
      .ProjectFile = file, .StartedBy = TWindowsUtils::WindowsUserID(), .IsAutoStart = FIsAutoBuild});
  channel->Send(
      TCoreBuildSetLogTitleMessage{.LogTitle = file.empty() ? u"Unsaved Project" : Path::Name(file)});
  ProjectRunnerMessageService().SendProjectMessage(
      TProjectStartedMessage{FPlan.Project, FPlan.StartMode, false});
}

void TProjectTask::SendEndMessage() {
  FApplication->GetActionMessageChannel()->Send(
      TCoreBuildEndMessage{.ErrorActionID = FResult.ErrorActionID,
                           .ErrorActionInstance = FResult.ErrorActionInstance,
                           .BuildResult = FResult.Succeeded,
                           .BuildStopped = FResult.IsStopped});
  ProjectRunnerMessageService().SendProjectMessage(
      TProjectCompletedMessage{FPlan.Project, FResult.Succeeded, false});
}

}  // namespace Orvane
