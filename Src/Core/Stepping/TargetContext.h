#pragma once

#include "Core/Actions/ActionContext.h"
#include "Core/Project/Forward.h"
#include "Core/Scripting/ActionScriptRunner.h"
#include "Core/Stepping/Forward.h"
#include "Core/Variables/Forward.h"

namespace Orvane {

class IMessageChannel;

// What the targets of a run have in common. Who calls a target hands it on.
struct TRunSettings {
  // For a target that a running action calls.
  static TRunSettings ForCallFrom(const TPMAction& action);

  Ref<IPMApplicationInstance> Application;
  Ref<TPMProject> Project;
  Ref<TStepper> Stepper;
  Ref<TTargetDependencyChain> DependencyChain;  // null: nothing has run yet
  Ref<TTargetsRunning> RunningList;  // null: nor does anything run
  int32_t CallDepth = 0;
  bool IsAsync = false;  // in a branch beside others
  bool EnableBreakPoints = true;
  bool EnableScriptDebugger = false;
};

// The running target, as its actions see it. It sends their messages, and those on its own progress, to the
// message channel of the application instance, where the log is.
class TTargetContext : public TObject, public IPMActionContext {
public:
  TTargetContext(const TRunSettings& settings, const Ref<TTarget>& target);
  ~TTargetContext() override;

  const TRunSettings& GetSettings() const { return FSettings; }

  void SendMessage(TPMAction& action, Text text, TStatusTag statusTag) override;
  void SendStartMessageGroup(TPMAction& action, const Text& groupName, TMessageGroupType groupType,
                             TStatusTag statusTag) override;
  void SendEndMessageGroup(TPMAction& action, TStatusTag statusTag) override;
  void SendProgress(TPMAction& action, const Text& statusText, int32_t progress) override;
  void SendMetricInt(TPMAction& action, const Text& category, const Text& metric, int32_t value,
                     bool singleton) override;
  void SendMetricString(TPMAction& action, const Text& category, const Text& metric, const Text& value,
                        bool singleton) override;
  void SendActionGroupEndMessage(TPMAction& action, bool result) override;
  void SendActionPausingMessage(TPMAction& action) override;
  void SendActionContinuingMessage(TPMAction& action) override;
  void SendSetLogTitleMessage(const Text& title) override;
  void SendSetActionLogTitleMessage(TPMAction& action, const Text& title) override;
  void SendExportLogMessage(TPMAction& action) override;
  void CanTerminateChanged(TPMAction& action) override;

  bool ExecuteScript(TPMAction& action, const Text& scriptName, Variant& result) override;
  void Synchronize(const std::function<void()>& method) override;
  void LockObject(const Text& name) override;
  void UnLockObject(const Text& name) override;

  Ref<IActionProject> GetProject() const override;
  Ref<IPMApplicationInstance> GetApplicationInstance() const override { return FSettings.Application; }
  Ref<TStepper> GetStepper() const override { return FSettings.Stepper; }
  Ref<TTarget> GetCurrentActionList() const override { return FTarget; }
  Text GetCurrentActionListID() const override;
  Ref<TTargetDependencyChain> GetDependencyChain() const override { return FSettings.DependencyChain; }
  Ref<TTargetsRunning> GetRunningList() const override { return FSettings.RunningList; }
  bool GetIsAsync() const override { return FSettings.IsAsync; }
  bool GetEnableBreakPoints() const override { return FSettings.EnableBreakPoints; }
  int32_t GetCallDepth() const override { return FSettings.CallDepth; }
  void SetCallDepth(int32_t value) override { FSettings.CallDepth = value; }

protected:
  void SendTargetStartMessage();
  void SendTargetEndMessage(bool result);
  void SendTargetMessage(const Text& text, TStatusTag status);
  void SendActionStartMessage(const TPMAction& action, TextView logTitle);
  void SendActionEndMessage(const TPMAction& action, TextView logTitle, bool result);
  void SendActionChildrenDoneMessage(const TPMAction& action, TextView logTitle);
  void SendActionBreakPointMessage(TPMAction& action);
  void SendActionEndBreakPointMessage(const TPMAction& action);
  void SendBuildPausingMessage();
  void SendBuildContinuingMessage(const TPMAction& next);

  TRunSettings FSettings;
  const Ref<TTarget> FTarget;
  TActionScriptRunner FScripts;

private:
  template <class Record> void Tell(Record record) const;
  template <class Record> void Tell(const TPMAction& action, Record record) const;
  int32_t GetParentTargetInstance() const;

  const Ref<IMessageChannel> FMessageChannel;
  std::vector<Text> FOpenGroups;  // the names of the message groups
};

}  // namespace Orvane
