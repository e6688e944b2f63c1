#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/Actions/Forward.h"
#include "Runtime/Variant.h"

#include <functional>

namespace Orvane {

// The classes of a run are in higher layers.
class IPMApplicationInstance;
class TStepper;
class TTarget;
class TTargetDependencyChain;
class TTargetsRunning;

// What an action has of the run that it is part of, from its start to its end.
class IPMActionContext {
public:
  virtual ~IPMActionContext() = default;

  virtual void SendMessage(TPMAction& action, Text text, TStatusTag statusTag) = 0;
  virtual void SendStartMessageGroup(TPMAction& action, const Text& groupName, TMessageGroupType groupType,
                                     TStatusTag statusTag) = 0;
  virtual void SendEndMessageGroup(TPMAction& action, TStatusTag statusTag) = 0;
  virtual void SendProgress(TPMAction& action, const Text& statusText, int32_t progress) = 0;
  // Of a singleton the log keeps only the latest value.
  virtual void SendMetricInt(TPMAction& action, const Text& category, const Text& metric, int32_t value,
                             bool singleton) = 0;
  virtual void SendMetricString(TPMAction& action, const Text& category, const Text& metric,
                                const Text& value, bool singleton) = 0;
  virtual void SendActionGroupEndMessage(TPMAction& action, bool flag) = 0;
  virtual void SendActionPausingMessage(TPMAction& action) = 0;
  virtual void SendActionContinuingMessage(TPMAction& action) = 0;
  virtual void SendSetLogTitleMessage(const Text& title) = 0;
  virtual void SendSetActionLogTitleMessage(TPMAction& action, const Text& title) = 0;
  virtual void SendExportLogMessage(TPMAction& action) = 0;
  virtual void CanTerminateChanged(TPMAction& action) = 0;
  // The action has run a target that a stop action has ended: behind the action, its own target ends with
  // this result, too.
  virtual void StopBuild(bool result) = 0;

  // False when the script can't be compiled; its errors are raised.
  virtual bool ExecuteScript(TPMAction& action, const Text& scriptName, Variant& result) = 0;
  virtual void Synchronize(const std::function<void()>& method) = 0;  // on the main thread

  // Locks by name, for the whole process.
  virtual void LockObject(const Text& name) = 0;
  virtual void UnLockObject(const Text& name) = 0;

  virtual Ref<IActionProject> GetProject() const = 0;
  virtual Ref<IPMApplicationInstance> GetApplicationInstance() const = 0;
  virtual Ref<TStepper> GetStepper() const = 0;
  virtual Ref<TTarget> GetCurrentActionList() const = 0;  // the target that is running
  virtual Text GetCurrentActionListID() const = 0;
  virtual Ref<TTargetDependencyChain> GetDependencyChain() const = 0;  // of the targets that led to this one
  virtual Ref<TTargetsRunning> GetRunningList() const = 0;
  virtual bool GetIsAsync() const = 0;              // whether this is a branch beside others
  virtual bool GetEnableBreakPoints() const = 0;
  virtual bool GetBuildStopped() const = 0;  // by a stop action, which also asked for this result:
  virtual bool GetBuildStoppedResult() const = 0;
  virtual bool GetExceptionOccurred() const = 0;
  virtual int32_t GetCallDepth() const = 0;  // of targets that run targets
  virtual void SetCallDepth(int32_t value) = 0;
};

}  // namespace Orvane
