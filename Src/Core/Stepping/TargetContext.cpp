#include "Core/Stepping/TargetContext.h"

#include "Core/Actions/Action.h"
#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/Project/Project.h"
#include "Core/Stepping/ApplicationInstance.h"
#include "Core/Stepping/Stepper.h"
#include "Core/Targets/Target.h"
#include "Core/Utils/LockList.h"

#include <algorithm>

namespace Orvane {
namespace {

const Text& ClassNameOf(const TPMAction& action) {
  const Text& typeID = action.GetActionTypeID();
  return typeID.empty() ? action.GetClass().Name() : typeID;
}

}  // namespace

TRunSettings TRunSettings::ForCallFrom(const TPMAction& action) {
  auto context = action.GetActionContext();
  return {.Application = context->GetApplicationInstance(),
          .Project = Cast<TPMProject>(context->GetProject()),
          .Stepper = context->GetStepper(),
          .DependencyChain = context->GetDependencyChain(),
          .RunningList = context->GetRunningList(),
          .CallDepth = context->GetCallDepth() + 1,
          .IsAsync = context->GetIsAsync(),
          .EnableBreakPoints = context->GetEnableBreakPoints()};
}

TTargetContext::TTargetContext(const TRunSettings& settings, const Ref<TTarget>& target)
    : FSettings(settings), FTarget(target), FMessageChannel(settings.Application->GetActionMessageChannel()) {
  FScripts.SetScriptDebuggerEnable(settings.EnableScriptDebugger);
}

TTargetContext::~TTargetContext() = default;

Ref<IActionProject> TTargetContext::GetProject() const { return FSettings.Project; }
Text TTargetContext::GetCurrentActionListID() const { return FTarget->GetObjectID(); }

// ---- What actions ask for ----

bool TTargetContext::ExecuteScript(TPMAction& action, const Text& scriptName, Variant& result) {
  return FScripts.ExecuteScript(action, scriptName, result);
}

void TTargetContext::Synchronize(const std::function<void()>& method) { MainQueue::RunAndWait(method); }
void TTargetContext::LockObject(const Text& name) { LockList().Lock(name); }
void TTargetContext::UnLockObject(const Text& name) { LockList().Unlock(name); }

void TTargetContext::CanTerminateChanged(TPMAction& action) {
  FSettings.Stepper->CanTerminateChanged(action);
}

// ---- Records ----

// Fills in all fields of the record that tell of the target.
template <class Record> void TTargetContext::Tell(Record record) const {
  if constexpr (requires { record.TargetCurrentID; }) record.TargetCurrentID = FTarget->GetObjectID();
  if constexpr (requires { record.TargetID; }) record.TargetID = FTarget->GetTargetID();
  const int32_t instance = FTarget->GetRunInstance();
  if constexpr (requires { record.TargetInstance; }) record.TargetInstance = instance;
  if constexpr (requires { record.ActionListInstance; }) record.ActionListInstance = instance;
  if constexpr (requires { record.IsAsync; }) record.IsAsync = FSettings.IsAsync;
  FMessageChannel->Send(std::move(record));
}

// Fills in the fields that tell of the action and its parent, too.
template <class Record> void TTargetContext::Tell(const TPMAction& action, Record record) const {
  if constexpr (requires { record.ActionID; }) record.ActionID = action.GetObjectID();
  if constexpr (requires { record.ActionInstance; }) record.ActionInstance = action.GetRunCount();
  if constexpr (requires { record.ActionClassName; }) record.ActionClassName = ClassNameOf(action);
  if constexpr (requires { record.OriginalActionID; }) record.OriginalActionID = action.GetOriginalActionID();
  if constexpr (requires { record.ActionStatus; }) record.ActionStatus = action.GetActionStatus();
  if constexpr (requires { record.ActionHidden; }) record.ActionHidden = action.GetHideActionFromLog();
  Ref<TPMAction> parent;  // the record shows its ID until it is sent
  if constexpr (requires { record.ParentActionID; }) parent = action.GetParent();
  if constexpr (requires { record.ParentActionID; }) {
    // The log doesn't show the root.
    if (parent && !parent->GetIsRootAction()) record.ParentActionID = parent->GetObjectID();
    if (parent) record.ParentActionInstance = parent->GetRunCount();
  }
  Tell(std::move(record));
}

// ---- What actions tell ----

void TTargetContext::SendMessage(TPMAction& action, Text text, TStatusTag statusTag) {
  Tell(action, TCoreActionStatusMessage{.Status = statusTag,
                                        .MessageText = text,
                                        .ActionIgnoreErrors = action.GetIgnoreFailure()});
}

void TTargetContext::SendStartMessageGroup(TPMAction& action, const Text& groupName,
                                           TMessageGroupType groupType, TStatusTag statusTag) {
  FOpenGroups.push_back(groupName);
  Tell(action, TCoreActionStartMessageGroupMessage{.MessageGroupType = groupType,
                                                   .MessageGroupName = groupName,
                                                   .Status = statusTag});
}

void TTargetContext::SendEndMessageGroup(TPMAction& action, TStatusTag statusTag) {
  Text name;
  if (!FOpenGroups.empty()) {
    name = std::move(FOpenGroups.back());
    FOpenGroups.pop_back();
  }
  Tell(action, TCoreActionEndMessageGroupMessage{.Status = statusTag, .GroupName = name});
}

void TTargetContext::SendProgress(TPMAction& action, const Text& statusText, int32_t progress) {
  const int32_t percent = std::clamp(progress, 0, 100);
  Tell(action, TCoreActionProgressMessage{.MessageText = statusText, .Progress = percent});
}

void TTargetContext::SendMetricInt(TPMAction& action, const Text& category, const Text& metric, int32_t value,
                                   bool singleton) {
  Tell(action, TCoreMetricsDataMessage{.MetricType = TCoreMetricType::mtInt,
                                       .IntValue = value,
                                       .Singleton = singleton,
                                       .Category = category,
                                       .Name = metric});
}

void TTargetContext::SendMetricString(TPMAction& action, const Text& category, const Text& metric,
                                      const Text& value, bool singleton) {
  Tell(action, TCoreMetricsDataMessage{.MetricType = TCoreMetricType::mtString,
                                       .StringValue = value,
                                       .Singleton = singleton,
                                       .Category = category,
                                       .Name = metric});
}

void TTargetContext::SendActionGroupEndMessage(TPMAction& action, bool result) {
  Tell(action, TCoreActionEndGroupMessage{.ActionResult = result});
}

void TTargetContext::SendActionPausingMessage(TPMAction& action) {
  Tell(TCoreActionPausingMessage{.Milliseconds = action.GetPauseInterval()});
  CanTerminateChanged(action);
}

void TTargetContext::SendActionContinuingMessage(TPMAction& action) {
  Tell(TCoreActionContinuingMessage{});
  CanTerminateChanged(action);
}

void TTargetContext::SendSetLogTitleMessage(const Text& title) {
  Tell(TCoreBuildSetLogTitleMessage{.LogTitle = title});
}

void TTargetContext::SendSetActionLogTitleMessage(TPMAction& action, const Text& title) {
  Tell(action, TCoreActionSetLogTitleMessage{.LogTitle = title});
}

void TTargetContext::SendExportLogMessage(TPMAction& action) {
  Tell(TCoreBuildExportLogMessage{.CallingActionID = action.GetObjectID()});
}

// ---- What the runner tells ----

int32_t TTargetContext::GetParentTargetInstance() const {
  TextView instanceID = FTarget->GetParentInstanceID();  // the ID of the action, and behind it its run count
  size_t idLength = std::min(FTarget->GetParentID().size(), instanceID.size());
  return int32_t(TryInt(instanceID.substr(idLength)).value_or(0));
}

void TTargetContext::SendTargetStartMessage() {
  FTarget->SetStatus(TTargetState::asRunning);
  if (FTarget->GetIsPseudoActionList()) return;  // it is a part of the one that the log knows of
  FTarget->IncRunInstance();
  Tell(TCoreActionListStartMessage{.ActionListName = FTarget->GetListName(),
                                   .ParentActionID = FTarget->GetParentID(),
                                   .ParentActionInstance = GetParentTargetInstance()});
}

void TTargetContext::SendTargetEndMessage(bool result) {
  FTarget->SetStatus(TTargetState::asStopped);
  if (FTarget->GetIsPseudoActionList()) return;
  Tell(TCoreActionListEndMessage{.ActionListName = FTarget->GetListName(), .ActionListResult = result});
}

void TTargetContext::SendTargetMessage(const Text& text, TStatusTag status) {
  Tell(TCoreTargetStatusMessage{.TargetName = FTarget->GetListName(),
                                .ParentTargetID = FTarget->GetParentID(),
                                .ParentTargetInstance = GetParentTargetInstance(),
                                .Status = status,
                                .MessageText = text});
}

void TTargetContext::SendActionStartMessage(const TPMAction& action, TextView logTitle) {
  Tell(action, TCoreActionStartMessage{.ActionImageIndex = action.GetImageIndex(),
                                       .ActionName = action.GetActionName(),
                                       .ActionDescription = action.GetStartedDescription(),
                                       .ActionLogTitle = logTitle,
                                       .IgnoreErrors = action.GetIgnoreFailure()});
}

void TTargetContext::SendActionEndMessage(const TPMAction& action, TextView logTitle, bool result) {
  using enum TCoreEndActionMessageSubType;
  const bool hasHandled = action.GetActionType() == TPMActionType::atCatchAction &&
                          action.GetActionStatus() == TPMActionStatus::bsCompleted;
  Tell(action, TCoreActionEndMessage{.ActionResult = result,
                                     .ActionLogTitle = logTitle,
                                     .MessageSubType = hasHandled ? msExceptionHandled : msNone});
}

void TTargetContext::SendActionChildrenDoneMessage(const TPMAction& action, TextView logTitle) {
  Tell(action,
       TCoreActionChildrenDoneMessage{.ActionResult = action.GetActionStatus() != TPMActionStatus::bsError,
                                      .MessageText = logTitle,
                                      .HasChildErrors = action.GetHasChildErrors()});
}

void TTargetContext::SendActionBreakPointMessage(TPMAction& action) {
  action.SetActionStatus(TPMActionStatus::bsBreak);
  Tell(action, TCoreActionBreakPointMessage{});
}

void TTargetContext::SendActionEndBreakPointMessage(const TPMAction& action) {
  Tell(action, TCoreActionEndBreakPointMessage{});
}

void TTargetContext::SendBuildPausingMessage() { Tell(TCoreBuildPauseMessage{}); }

void TTargetContext::SendBuildContinuingMessage(const TPMAction& next) {
  Tell(TCoreBuildContinueMessage{});
  SendActionEndBreakPointMessage(next);
}

}  // namespace Orvane
