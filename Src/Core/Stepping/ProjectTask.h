#pragma once

#include "Core/Stepping/ProjectMessageService.h"
#include "Core/Stepping/TargetRunner.h"

namespace Orvane {

// Runs of a project: what a run consists of, and all that surrounds it. It is set up on one thread and may
// then run on another.
class TProjectTask : public TObject {
public:
  TProjectTask(const Ref<IPMApplicationInstance>& application, const Ref<TPMProject>& project,
               const Ref<TStepper>& stepper);

  // From the order to run until the host has heard of the end. What to run can't be changed meanwhile: Reset and
  // those that set up a run raise.
  bool GetIsOn() const { return FIsOn; }
  void SetIsOn(bool value) { FIsOn = value; }

  // Before a run that shall be like the first: errors, counts and statuses of earlier ones are forgotten, and
  // what to run has to be said anew.
  void Reset();

  // ---- What to run. Until one of these is called again, or Reset, each run does the same. ----

  void SetupForRun();  // the default target
  void SetupForRunTargets(const std::vector<Ref<TTarget>>& targets);  // up to the first that fails
  void SetupForRunActionList(const Ref<TTarget>& target);
  void SetupForRunFrom(const Ref<TTarget>& target, const Ref<TPMAction>& action,
                       TProjectStartMode startMode = TProjectStartMode::smStartFromAction);
  void SetupForRunRestart(const Ref<TTarget>& target, const Ref<TPMAction>& action) {
    SetupForRunFrom(target, action, TProjectStartMode::smRunSelectedAction);
  }
  // These actions of a target alone, with what belongs to a Try block among them; for one run, which does nothing
  // when they can't run.
  void SetupForRunSelected(const Ref<TTarget>& target, const std::vector<Ref<TPMAction>>& actions,
                           bool includeChildren);
  bool GetSetupDone() const { return !FPlan.Targets.empty(); }

  void SetParamValues(const Ref<TTargetParamValueList>& values) { FParamValues = values; }  // of the targets
  void SetEnableBreakPoints(bool value) { FEnableBreakPoints = value; }
  void SetEnableScriptDebugger(bool value) { FEnableScriptDebugger = value; }
  void SetIsAutoBuild(bool value) { FIsAutoBuild = value; }  // nobody has started it

  // ---- Running ----

  Ref<TPMAction> GetFirstAction() const;  // of the next run; null when there is nothing to run
  // What no action could handle is raised.
  void Run();
  const TRunResult& GetResult() const { return FResult; }  // of the latest run

private:
  struct TPlan {
    std::vector<Ref<TTarget>> Targets;
    Ref<TPMAction> FirstAction;  // of the first target; null: that with which it begins
    TProjectStartMode StartMode = TProjectStartMode::smRun;
    Ref<TPMProject> Project;  // a stand-in when selected actions run
    std::vector<Ref<TPMAction>> SelectedActions;  // which copies stand for
  };

  void SetPlan(TPlan plan);
  void RunTargets(const std::vector<Ref<TTarget>>& targets);
  void SendStartMessage();
  void SendEndMessage();
  void ForgetSelection();

  const Ref<IPMApplicationInstance> FApplication;
  const Ref<TPMProject> FProject;
  const Ref<TStepper> FStepper;
  Ref<TTargetParamValueList> FParamValues;
  bool FEnableBreakPoints = true, FEnableScriptDebugger = false, FIsAutoBuild = false;
  std::atomic<bool> FIsOn = false;
  TPlan FPlan;
  TRunResult FResult;
};

}  // namespace Orvane
