/*
 * Describes and runs the actions that end something early. Their Execute methods only give the
 * message and the result: one always fails, one returns the result that was configured, one always
 * succeeds. That nothing follows a stop or an exit comes from GetNextActionSource in the header,
 * not from the result returned here.
 */
#include "Core/BuiltInActions/FlowControl/StopActions.h"

namespace Orvane {

// ---- Raise Exception ----

void TPMRaiseExceptionAction::Describe(ClassBuilder<TPMRaiseExceptionAction>& c) {
  c.Base<TPMFlowControlAction>().StoredAs(u"action.raise").Title(u"Raise Exception");
  c.HelpPage(3190, u"RaiseException.html").Keywords(u"Try Catch Finally End Throw Raise");
  c.Published(u"ExceptionMessage", &TPMRaiseExceptionAction::FExceptionMessage);
  c.Captions({u"ExceptionMessage=Exception Message"});
  c.Help({u"ExceptionMessage=A message to store in the log when the action runs"});
}

bool TPMRaiseExceptionAction::Execute() {
  const TExpanded message = Expand(u"ExceptionMessage", FExceptionMessage);
  // A message can be empty after expanding, for example if it is just a variable without a value.
  // The default then keeps the failure from being logged without a text.
  if (message.empty()) Fail(cDefaultExceptionMessage);
  Fail(message);
}

// ---- Stop Run ----

void TPMStopBuildAction::Describe(ClassBuilder<TPMStopBuildAction>& c) {
  c.Base<TPMFlowControlAction>().StoredAs(u"action.build.stop").Title(u"Stop Run");
  c.HelpPage(2910, u"StopBuild.html").Keywords(u"Terminate Kill Abort");
  c.Published(u"BuildResult", &TPMStopBuildAction::FBuildResult).Default();
  c.Captions({u"BuildResult=Run Result"});
  c.Help({u"BuildResult=Sets the result of the action so you can control if the build should stop in error "
          u"or success"});
}

bool TPMStopBuildAction::Execute() {
  // The status shown and the result returned come from the same field, so they can't disagree.
  SendMessage(u"Run Stopped", FBuildResult ? TStatusTag::Success : TStatusTag::Error);
  return FBuildResult;
}

// ---- Exit Target ----

void TPMExitActionListAction::Describe(ClassBuilder<TPMExitActionListAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.actionlist.exit").Title(u"Exit Target");
  c.HelpPage(3040, u"ExitActionList.html");
}

bool TPMExitActionListAction::Execute() {
  LogSuccess(u"Current Target exited");
  return true;
}

}  // namespace Orvane
