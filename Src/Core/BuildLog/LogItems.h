#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/Utils/Types.h"
#include "Runtime/DateTime.h"

#include <optional>

namespace Orvane {

// The last error of a build that has ended without a word: its process was killed.
inline constexpr TextView cBuildTerminated = u"BUILD TERMINATED";

// What is known of a build, also when its log is deleted.
struct TPMBuildHistoryItem {
  Text BuildID, BuildTitle, StartedBy;
  Text LastError;     // what the action that has failed it said last
  int64_t LogID = 0;  // its row, below which its targets are
  TDateTime StartTime;
  std::optional<TDateTime> EndTime;  // none while it runs
  bool Result = false, BuildStopped = false, Deleted = false;
  int32_t TotalActions = 0, SuccessfulActions = 0, ErrorActions = 0, SkippedActions = 0, IgnoredErrors = 0;

  TDateTime GetRunTime() const { return EndTime.value_or(Now()) - StartTime; }
};

enum class TLogItemType { liAction, liActionList };

// A run of an action or a target.
struct TPMLogItem {
  int64_t LogID = 0, ParentLogID = 0;
  TLogItemType LogItemType = TLogItemType::liAction;
  Text ActionID, LogTitle, ActionType;
  int32_t Instance = 0;
  TPMActionStatus Status = TPMActionStatus::bsReady;
  bool Result = false, HasChildActions = false, HasMessages = false;
  TDateTime StartTime;
  std::optional<TDateTime> EndTime;

  TDateTime GetRunTime() const { return EndTime.value_or(Now()) - StartTime; }
};

struct TPMLogMessageItem {
  Text Line;
  TStatusTag StatusTag = TStatusTag::Information;
};

// How builds are put together to count them.
enum class TStatsType { bsTimeOfDay, bsDayOfWeek, bsByDay, bsByWeek, bsByMonth };

struct TStatsObj {
  Text Item;  // as users see it: "14:00", "Monday"
  int32_t Success = 0, Fail = 0;
};

// By the start of builds; 0 is no limit. The last day counts as a whole.
struct TStatsRange {
  TDateTime FromDate, ToDate;
};

}  // namespace Orvane
