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

// The parent as messages name it.
class TParent {
public:
  explicit TParent(const TPMAction& action) : FParent(action.GetParent()) {}
  // Empty below the root, which the log doesn't show.
  TextView GetID() const { return FParent && !FParent->GetIsRootAction() ? FParent->GetObjectID() : TextView(); }
  int32_t GetRunCount() const { return FParent ? FParent->GetRunCount() : 0; }

private:
  const Ref<TPMAction> FParent;
};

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

// ---- What actions tell ----

void TTargetContext::SendMessage(TPMAction& action, Text text, TStatusTag statusTag) {
  FMessageChannel->Send(TCoreActionStatusMessage{.ActionID = action.GetObjectID(),
                                                 .ActionInstance = action.GetRunCount(),
                                                 .ActionClassName = ClassNameOf(action),
                                                 .TargetCurrentID = FTarget->GetObjectID(),
                                                 .TargetID = FTarget->GetTargetID(),
                                                 .ActionListInstance = FTarget->GetRunInstance(),
                                                 .Status = statusTag,
                                                 .MessageText = text,
                                                 .ActionHidden = action.GetHideActionFromLog(),
                                                 .ActionIgnoreErrors = action.GetIgnoreFailure()});
}

void TTargetContext::SendStartMessageGroup(TPMAction& action, const Text& groupName,
                                           TMessageGroupType groupType, TStatusTag statusTag) {
  FOpenGroups.push_back(groupName);
  FMessageChannel->Send(TCoreActionStartMessageGroupMessage{.ActionID = action.GetObjectID(),
                                                            .ActionInstance = action.GetRunCount(),
                                                            .ActionHidden = action.GetHideActionFromLog(),
                                                            .TargetCurrentID = FTarget->GetObjectID(),
                                                            .ActionListInstance = FTarget->GetRunInstance(),
                                                            .MessageGroupType = groupType,
                                                            .MessageGroupName = groupName,
                                                            .Status = statusTag});
}

void TTargetContext::SendEndMessageGroup(TPMAction& action, TStatusTag statusTag) {
  Text name;
  if (!FOpenGroups.empty()) {
    name = std::move(FOpenGroups.back());
    FOpenGroups.pop_back();
  }
  FMessageChannel->Send(TCoreActionEndMessageGroupMessage{.ActionID = action.GetObjectID(),
                                                          .ActionInstance = action.GetRunCount(),
                                                          .ActionHidden = action.GetHideActionFromLog(),
                                                          .TargetCurrentID = FTarget->GetObjectID(),
                                                          .ActionListInstance = FTarget->GetRunInstance(),
                                                          .Status = statusTag,
                                                          .GroupName = name});
}

void TTargetContext::SendProgress(TPMAction& action, const Text& statusText, int32_t progress) {
  FMessageChannel->Send(TCoreActionProgressMessage{.ActionID = action.GetObjectID(),
                                                   .OriginalActionID = action.GetOriginalActionID(),
                                                   .TargetID = FTarget->GetTargetID(),
                                                   .MessageText = statusText,
                                                   .Progress = std::clamp(progress, 0, 100)});
}

void TTargetContext::SendMetricInt(TPMAction& action, const Text& category, const Text& metric, int32_t value,
                                   bool singleton) {
  FMessageChannel->Send(TCoreMetricsDataMessage{.ActionID = action.GetObjectID(),
                                                .ActionInstance = action.GetRunCount(),
                                                .MetricType = TCoreMetricType::mtInt,
                                                .IntValue = value,
                                                .Singleton = singleton,
                                                .Category = category,
                                                .Name = metric});
}

void TTargetContext::SendMetricString(TPMAction& action, const Text& category, const Text& metric,
                                      const Text& value, bool singleton) {
  FMessageChannel->Send(TCoreMetricsDataMessage{.ActionID = action.GetObjectID(),
                                                .ActionInstance = action.GetRunCount(),
                                                .MetricType = TCoreMetricType::mtString,
                                                .StringValue = value,
                                                .Singleton = singleton,
                                                .Category = category,
                                                .Name = metric});
}

void TTargetContext::SendActionGroupEndMessage(TPMAction& action, bool result) {
  const TParent parent(action);
  FMessageChannel->Send(TCoreActionEndGroupMessage{.ActionID = action.GetObjectID(),
                                                   .ActionInstance = action.GetRunCount(),
                                                   .ActionResult = result,
                                                   .ActionStatus = action.GetActionStatus(),
                                                   .OriginalActionID = action.GetOriginalActionID(),
                                                   .TargetCurrentID = FTarget->GetObjectID(),
                                                   .ActionListInstance = FTarget->GetRunInstance(),
                                                   .ParentActionID = parent.GetID(),
                                                   .ParentActionInstance = parent.GetRunCount()});
}

void TTargetContext::SendActionPausingMessage(TPMAction& action) {
  FMessageChannel->Send(TCoreActionPausingMessage{.Milliseconds = action.GetPauseInterval()});
  CanTerminateChanged(action);
}

void TTargetContext::SendActionContinuingMessage(TPMAction& action) {
  FMessageChannel->Send(TCoreActionContinuingMessage{});
  CanTerminateChanged(action);
}

void TTargetContext::SendSetLogTitleMessage(const Text& title) {
  FMessageChannel->Send(TCoreBuildSetLogTitleMessage{.LogTitle = title});
}

void TTargetContext::SendSetActionLogTitleMessage(TPMAction& action, const Text& title) {
  FMessageChannel->Send(TCoreActionSetLogTitleMessage{.ActionID = action.GetObjectID(),
                                                      .ActionInstance = action.GetRunCount(),
                                                      .TargetCurrentID = FTarget->GetObjectID(),
                                                      .ActionListInstance = FTarget->GetRunInstance(),
                                                      .LogTitle = title});
}

void TTargetContext::SendExportLogMessage(TPMAction& action) {
  FMessageChannel->Send(TCoreBuildExportLogMessage{.CallingActionID = action.GetObjectID()});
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
  FMessageChannel->Send(TCoreActionListStartMessage{.TargetCurrentID = FTarget->GetObjectID(),
                                                    .TargetID = FTarget->GetTargetID(),
                                                    .ActionListInstance = FTarget->GetRunInstance(),
                                                    .ActionListName = FTarget->GetListName(),
                                                    .ParentActionID = FTarget->GetParentID(),
                                                    .ParentActionInstance = GetParentTargetInstance(),
                                                    .IsAsync = FSettings.IsAsync});
}

void TTargetContext::SendTargetEndMessage(bool result) {
  FTarget->SetStatus(TTargetState::asStopped);
  if (FTarget->GetIsPseudoActionList()) return;
  FMessageChannel->Send(TCoreActionListEndMessage{.TargetCurrentID = FTarget->GetObjectID(),
                                                  .TargetID = FTarget->GetTargetID(),
                                                  .ActionListInstance = FTarget->GetRunInstance(),
                                                  .ActionListName = FTarget->GetListName(),
                                                  .IsAsync = FSettings.IsAsync,
                                                  .ActionListResult = result});
}

void TTargetContext::SendTargetMessage(const Text& text, TStatusTag status) {
  FMessageChannel->Send(TCoreTargetStatusMessage{.TargetCurrentID = FTarget->GetObjectID(),
                                                 .TargetID = FTarget->GetTargetID(),
                                                 .TargetInstance = FTarget->GetRunInstance(),
                                                 .TargetName = FTarget->GetListName(),
                                                 .ParentTargetID = FTarget->GetParentID(),
                                                 .ParentTargetInstance = GetParentTargetInstance(),
                                                 .IsAsync = FSettings.IsAsync,
                                                 .Status = status,
                                                 .MessageText = text});
}

void TTargetContext::SendActionStartMessage(const TPMAction& action, TextView logTitle) {
  const TParent parent(action);
  FMessageChannel->Send(TCoreActionStartMessage{.ActionID = action.GetObjectID(),
                                                .ActionInstance = action.GetRunCount(),
                                                .ActionImageIndex = action.GetImageIndex(),
                                                .ActionClassName = ClassNameOf(action),
                                                .ActionName = action.GetActionName(),
                                                .ActionDescription = action.GetStartedDescription(),
                                                .ActionLogTitle = logTitle,
                                                .OriginalActionID = action.GetOriginalActionID(),
                                                .ActionStatus = action.GetActionStatus(),
                                                .ActionHidden = action.GetHideActionFromLog(),
                                                .ParentActionID = parent.GetID(),
                                                .ParentActionInstance = parent.GetRunCount(),
                                                .TargetCurrentID = FTarget->GetObjectID(),
                                                .TargetID = FTarget->GetTargetID(),
                                                .TargetInstance = FTarget->GetRunInstance(),
                                                .IsAsync = FSettings.IsAsync,
                                                .IgnoreErrors = action.GetIgnoreFailure()});
}

void TTargetContext::SendActionEndMessage(const TPMAction& action, TextView logTitle, bool result) {
  using enum TCoreEndActionMessageSubType;
  const TParent parent(action);
  const TPMActionStatus status = action.GetActionStatus();
  const bool hasHandled =
      action.GetActionType() == TPMActionType::atCatchAction && status == TPMActionStatus::bsCompleted;
  FMessageChannel->Send(TCoreActionEndMessage{.ActionID = action.GetObjectID(),
                                              .ActionInstance = action.GetRunCount(),
                                              .ActionResult = result,
                                              .ActionStatus = status,
                                              .ActionHidden = action.GetHideActionFromLog(),
                                              .OriginalActionID = action.GetOriginalActionID(),
                                              .TargetCurrentID = FTarget->GetObjectID(),
                                              .TargetID = FTarget->GetTargetID(),
                                              .ActionListInstance = FTarget->GetRunInstance(),
                                              .ActionLogTitle = logTitle,
                                              .ParentActionID = parent.GetID(),
                                              .ParentActionInstance = parent.GetRunCount(),
                                              .MessageSubType = hasHandled ? msExceptionHandled : msNone});
}

void TTargetContext::SendActionChildrenDoneMessage(const TPMAction& action, TextView logTitle) {
  const TParent parent(action);
  const TPMActionStatus status = action.GetActionStatus();
  FMessageChannel->Send(TCoreActionChildrenDoneMessage{.ActionID = action.GetObjectID(),
                                                       .ActionInstance = action.GetRunCount(),
                                                       .ActionResult = status != TPMActionStatus::bsError,
                                                       .ActionStatus = status,
                                                       .OriginalActionID = action.GetOriginalActionID(),
                                                       .TargetCurrentID = FTarget->GetObjectID(),
                                                       .TargetID = FTarget->GetTargetID(),
                                                       .ActionListInstance = FTarget->GetRunInstance(),
                                                       .MessageText = logTitle,
                                                       .ParentActionID = parent.GetID(),
                                                       .ParentActionInstance = parent.GetRunCount(),
                                                       .HasChildErrors = action.GetHasChildErrors()});
}

void TTargetContext::SendActionBreakPointMessage(TPMAction& action) {
  action.SetActionStatus(TPMActionStatus::bsBreak);
  FMessageChannel->Send(TCoreActionBreakPointMessage{.OriginalActionID = action.GetOriginalActionID(),
                                                     .TargetID = FTarget->GetTargetID()});
}

void TTargetContext::SendActionEndBreakPointMessage(const TPMAction& action) {
  FMessageChannel->Send(TCoreActionEndBreakPointMessage{.OriginalActionID = action.GetOriginalActionID(),
                                                        .TargetID = FTarget->GetTargetID()});
}

void TTargetContext::SendBuildPausingMessage() { FMessageChannel->Send(TCoreBuildPauseMessage{}); }

void TTargetContext::SendBuildContinuingMessage(const TPMAction& next) {
  FMessageChannel->Send(TCoreBuildContinueMessage{});
  SendActionEndBreakPointMessage(next);
}

}  // namespace Orvane
