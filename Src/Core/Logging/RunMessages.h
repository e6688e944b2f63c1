#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/Messaging/Message.h"
#include "Runtime/DateTime.h"
#include "Runtime/Numbers.h"

// What a run tells on the message channel of its application instance: the build log, and whoever watches.
// Changes of variables have a record of their own, TCoreVariableChangeMessage.
//
// Their texts are views that end with the message: a handler makes a Text of what it keeps.
//
// An instance is the run count of an action or a target. TargetCurrentID is the target object that runs,
// TargetID the target that it is, or is a copy of.
namespace Orvane {

enum class TCoreEndActionMessageSubType { msNone, msEndSwitchList, msExceptionHandled };
enum class TCoreMetricType { mtInt, mtString };

struct TCoreBuildStartMessage {
  static constexpr uint32_t ID = 0x1401;
  TextView ProjectFile;
  TextView ServerProjectID;  // of a continuous-integration server; else empty
  TextView StartedBy;
  bool IsRestart = false;  // it goes on with the latest build of the log
  bool IsAutoStart = false;
  TDateTime MessageDateTime = Now();
};

struct TCoreBuildEndMessage {
  static constexpr uint32_t ID = 0x1402;
  TextView ErrorActionID;  // of the action that failed the build
  int32_t ErrorActionInstance = 0;
  bool BuildResult = false;
  bool BuildStopped = false;  // by the user
  TDateTime MessageDateTime = Now();
};

struct TCoreBuildPauseMessage {
  static constexpr uint32_t ID = 0x1403;
  TDateTime MessageDateTime = Now();
};

struct TCoreBuildContinueMessage {
  static constexpr uint32_t ID = 0x1404;
  TDateTime MessageDateTime = Now();
};

struct TCoreBuildSetLogTitleMessage {
  static constexpr uint32_t ID = 0x1405;
  TShownView LogTitle;
  TDateTime MessageDateTime = Now();
};

// All before this is in the log once it is handled; whoever has posted it waits for that.
struct TCoreBuildExportLogMessage {
  static constexpr uint32_t ID = 0x1407;
  TextView CallingActionID;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionListStartMessage {
  static constexpr uint32_t ID = 0x1414;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t ActionListInstance = 0;
  TShownView ActionListName;
  TextView ParentActionID;  // of the action that has called the target
  int32_t ParentActionInstance = 0;
  bool IsAsync = false;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionListEndMessage {
  static constexpr uint32_t ID = 0x1415;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t ActionListInstance = 0;
  TShownView ActionListName;
  bool IsAsync = false;
  bool ActionListResult = false;
  TDateTime MessageDateTime = Now();
};

// A line that no action has said.
struct TCoreTargetStatusMessage {
  static constexpr uint32_t ID = 0x1418;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t TargetInstance = 0;
  TShownView TargetName;
  TextView ParentTargetID;
  int32_t ParentTargetInstance = 0;
  bool IsAsync = false;
  TStatusTag Status = TStatusTag::Information;
  TShownView MessageText;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionStartMessage {
  static constexpr uint32_t ID = 0x141E;
  TextView ActionID;
  int32_t ActionInstance = 0;
  int32_t ActionImageIndex = -1;
  TextView ActionClassName;  // or the ID of an action type that is data
  TextView ActionName;
  TShownView ActionDescription;
  TShownView ActionLogTitle;
  TextView OriginalActionID;
  TPMActionStatus ActionStatus = TPMActionStatus::bsReady;
  bool ActionHidden = false;
  TextView ParentActionID;
  int32_t ParentActionInstance = 0;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t TargetInstance = 0;
  bool IsAsync = false;
  bool IgnoreErrors = false;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionEndMessage {
  static constexpr uint32_t ID = 0x141F;
  TextView ActionID;
  int32_t ActionInstance = 0;
  bool ActionResult = false;
  TPMActionStatus ActionStatus = TPMActionStatus::bsReady;
  bool ActionHidden = false;
  TextView OriginalActionID;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t ActionListInstance = 0;
  TShownView ActionLogTitle;
  TextView ParentActionID;
  int32_t ParentActionInstance = 0;
  TCoreEndActionMessageSubType MessageSubType = TCoreEndActionMessageSubType::msNone;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionEndGroupMessage {
  static constexpr uint32_t ID = 0x1420;
  TextView ActionID;
  int32_t ActionInstance = 0;
  bool ActionResult = false;
  TPMActionStatus ActionStatus = TPMActionStatus::bsReady;
  TextView OriginalActionID;
  TextView TargetCurrentID;
  int32_t ActionListInstance = 0;
  TextView ParentActionID;
  int32_t ParentActionInstance = 0;
  TCoreEndActionMessageSubType MessageSubType = TCoreEndActionMessageSubType::msNone;
  TDateTime MessageDateTime = Now();
};

// The run has stopped before an action.
struct TCoreActionBreakPointMessage {
  static constexpr uint32_t ID = 0x1421;
  TextView OriginalActionID;
  TextView TargetID;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionEndBreakPointMessage {
  static constexpr uint32_t ID = 0x1422;
  TextView OriginalActionID;
  TextView TargetID;
  TDateTime MessageDateTime = Now();
};

// What an action says.
struct TCoreActionStatusMessage {
  static constexpr uint32_t ID = 0x1423;
  TextView ActionID;
  int32_t ActionInstance = 0;
  TextView ActionClassName;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t ActionListInstance = 0;
  TStatusTag Status = TStatusTag::Information;
  TShownView MessageText;
  bool ActionHidden = false;
  bool ActionIgnoreErrors = false;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionProgressMessage {
  static constexpr uint32_t ID = 0x1424;
  TextView ActionID;
  TextView OriginalActionID;
  TextView TargetID;
  TShownView MessageText;
  int32_t Progress = 0;  // in percent
  TStatusTag Status = TStatusTag::Information;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionPausingMessage {
  static constexpr uint32_t ID = 0x1425;
  uint32_t Milliseconds = 0;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionContinuingMessage {
  static constexpr uint32_t ID = 0x1426;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionSetLogTitleMessage {
  static constexpr uint32_t ID = 0x1427;
  TextView ActionID;
  int32_t ActionInstance = 0;
  TextView TargetCurrentID;
  int32_t ActionListInstance = 0;
  TShownView LogTitle;
  TDateTime MessageDateTime = Now();
};

struct TCoreActionStartMessageGroupMessage {
  static constexpr uint32_t ID = 0x1428;
  TextView ActionID;
  int32_t ActionInstance = 0;
  bool ActionHidden = false;
  TextView TargetCurrentID;
  int32_t ActionListInstance = 0;
  TMessageGroupType MessageGroupType = TMessageGroupType::gtMessages;
  TShownView MessageGroupName;
  TStatusTag Status = TStatusTag::Information;
  TDateTime MessageDateTime = Now();
};

// The innermost open group of an action closes, with this status.
struct TCoreActionEndMessageGroupMessage {
  static constexpr uint32_t ID = 0x1429;
  TextView ActionID;
  int32_t ActionInstance = 0;
  bool ActionHidden = false;
  TextView TargetCurrentID;
  int32_t ActionListInstance = 0;
  TStatusTag Status = TStatusTag::Information;
  TShownView GroupName;
  TDateTime MessageDateTime = Now();
};

// All that is below an action has run.
struct TCoreActionChildrenDoneMessage {
  static constexpr uint32_t ID = 0x142A;
  TextView ActionID;
  int32_t ActionInstance = 0;
  bool ActionResult = false;
  TPMActionStatus ActionStatus = TPMActionStatus::bsReady;
  TextView OriginalActionID;
  TextView TargetCurrentID;
  TextView TargetID;
  int32_t ActionListInstance = 0;
  TShownView MessageText;
  TextView ParentActionID;
  int32_t ParentActionInstance = 0;
  TCoreEndActionMessageSubType MessageSubType = TCoreEndActionMessageSubType::msNone;
  TStatusTag Status = TStatusTag::Information;
  bool HasChildErrors = false;
  TDateTime MessageDateTime = Now();
};

struct TCoreMetricsDataMessage {
  static constexpr uint32_t ID = 0x143C;
  TextView ActionID;  // empty: of the build
  int32_t ActionInstance = 0;
  TCoreMetricType MetricType = TCoreMetricType::mtInt;
  TShownView StringValue;
  int32_t IntValue = 0;
  double FloatValue = 0;
  bool Singleton = false;  // one value a build, not a series
  TShownView Category;
  TShownView Name;
  TDateTime MessageDateTime = Now();
};

// Keys for one run of an action or a target: the ID with the instance behind it.
template <class Record> Text ActionInstanceID(const Record& record) {
  return Concat({record.ActionID, IntToText(record.ActionInstance)});
}
template <class Record> Text ActionListInstanceID(const Record& record) {
  if constexpr (requires { record.ActionListInstance; })
    return Concat({record.TargetCurrentID, IntToText(record.ActionListInstance)});
  else return Concat({record.TargetCurrentID, IntToText(record.TargetInstance)});
}
template <class Record> Text ParentActionInstanceID(const Record& record) {
  return Concat({record.ParentActionID, IntToText(record.ParentActionInstance)});
}

}  // namespace Orvane
