#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionContext.h"
#include "Core/Actions/ActionProject.h"
#include "Core/Utils/LockList.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// A run that keeps what its actions tell it, a line each, as the log would show it:
//
//   I Copying            a message, after the letter of its tag; "E", "W", "S" and "D" are the others
//   {I Output            a message group; "}I" closes one
//   50% Copying          progress
//   metric Files/Copied=3
//   pausing, continuing, title NAME, action title NAME, export log, children done True
class TRecordingContext : public TObject, public IPMActionContext {
public:
  // The lines since the last call.
  std::vector<Text> TakeLines() {
    std::lock_guard lock(FLock);
    return std::exchange(FLines, {});
  }
  // Runs the action once, as the target runner does.
  bool Run(TPMAction& action) {
    action.StartAction(this);
    bool result = action.DoExecute();
    action.EndAction(result);
    return result;
  }
  // Runs all actions below the root until one fails. Conditions, Try blocks and breakpoints don't count.
  bool RunChildren(TPMAction& root) {
    root.SetActionStatus(TPMActionStatus::bsReady);
    for (auto action = root.GetFirstExcutableChildAction(); action;) {
      action->StartAction(this);
      bool result = action->DoExecute();
      auto next = action->GetNextAction(this, *action);
      action->EndAction(result);
      if (!result && !action->GetIgnoreFailure()) return false;
      action = next;
    }
    return true;
  }

  // Stands in for the script engine.
  std::function<bool(TPMAction& action, const Text& scriptName, Variant& result)> OnExecuteScript;
  std::function<void(const Text& line)> OnLine;  // called as each line comes
  Ref<IActionProject> Project;
  bool IsAsync = false;
  int32_t CallDepth = 0;

  void SendMessage(TPMAction&, Text text, TStatusTag tag) override { Keep({LetterOf(tag), u" ", text}); }
  void SendStartMessageGroup(TPMAction&, const Text& name, TMessageGroupType, TStatusTag tag) override {
    Keep({u"{", LetterOf(tag), u" ", name});
  }
  void SendEndMessageGroup(TPMAction&, TStatusTag tag) override { Keep({u"}", LetterOf(tag)}); }
  void SendProgress(TPMAction&, const Text& text, int32_t progress) override {
    Keep({IntToText(progress), u"% ", text});
  }
  void SendMetricInt(TPMAction&, const Text& category, const Text& metric, int32_t value, bool) override {
    Keep({u"metric ", category, u"/", metric, u"=", IntToText(value)});
  }
  void SendMetricString(TPMAction&, const Text& category, const Text& metric, const Text& value,
                        bool) override {
    Keep({u"metric ", category, u"/", metric, u"=", value});
  }
  void SendActionGroupEndMessage(TPMAction&, bool flag) override {
    Keep({u"children done ", BoolToText(flag)});
  }
  void SendActionPausingMessage(TPMAction&) override { Keep({u"pausing"}); }
  void SendActionContinuingMessage(TPMAction&) override { Keep({u"continuing"}); }
  void SendSetLogTitleMessage(const Text& title) override { Keep({u"title ", title}); }
  void SendSetActionLogTitleMessage(TPMAction&, const Text& title) override { Keep({u"action title ", title}); }
  void SendExportLogMessage(TPMAction&) override { Keep({u"export log"}); }
  void CanTerminateChanged(TPMAction&) override {}
  void StopBuild(bool result) override { Keep({u"stop build ", BoolToText(result)}); }

  bool ExecuteScript(TPMAction& action, const Text& name, Variant& result) override {
    return OnExecuteScript && OnExecuteScript(action, name, result);
  }
  void Synchronize(const std::function<void()>& method) override { method(); }
  void LockObject(const Text& name) override { LockList().Lock(name); }
  void UnLockObject(const Text& name) override { LockList().Unlock(name); }

  Ref<IActionProject> GetProject() const override { return Project; }
  Ref<IPMApplicationInstance> GetApplicationInstance() const override { return nullptr; }
  Ref<TStepper> GetStepper() const override { return nullptr; }
  Ref<TTarget> GetCurrentActionList() const override { return nullptr; }
  Text GetCurrentActionListID() const override { return u"{target}"; }
  Ref<TTargetDependencyChain> GetDependencyChain() const override { return nullptr; }
  Ref<TTargetsRunning> GetRunningList() const override { return nullptr; }
  bool GetIsAsync() const override { return IsAsync; }
  bool GetEnableBreakPoints() const override { return true; }
  bool GetBuildStopped() const override { return false; }
  bool GetBuildStoppedResult() const override { return false; }
  bool GetExceptionOccurred() const override { return false; }
  int32_t GetCallDepth() const override { return CallDepth; }
  void SetCallDepth(int32_t value) override { CallDepth = value; }

private:
  static TextView LetterOf(TStatusTag tag) { return TextView(u"ISWED").substr(size_t(tag), 1); }
  void Keep(std::initializer_list<TextView> parts) {
    Text line = Concat(parts);
    {
      std::lock_guard lock(FLock);
      FLines.push_back(line);
    }
    if (OnLine) OnLine(line);
  }

  std::mutex FLock;  // guards the lines
  std::vector<Text> FLines;
};

}  // namespace Orvane
