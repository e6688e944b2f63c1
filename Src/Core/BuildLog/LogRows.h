#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/BuildLog/LogSchema.h"
#include "Runtime/DateTime.h"

#include <optional>
#include <tuple>

namespace Orvane {

// A run of a target or an action.
struct TItemRow {
  static constexpr const char* Table =
      "PMLog (LogID, ParentID, BuildID, ActionID, OriginalActionID, Instance, LogType, StartTime, ItemName, "
      "ActionName, ActionType, Status, Hidden, EndTime, Result, HasChildErrors)";
  auto Values() const {
    return std::tie(LogID, ParentID, BuildID, ActionID, OriginalActionID, Instance, LogType, StartTime, ItemName,
                    ActionName, ActionType, Status, Hidden, EndTime, Result, HasChildErrors);
  }

  int64_t LogID = 0, ParentID = 0;
  Bytes BuildID, ActionID, OriginalActionID;
  int32_t Instance = 0;
  TLogType LogType = TLogType::Action;
  TDateTime StartTime;
  Bytes ItemName;
  std::optional<Bytes> ActionName, ActionType;  // a target has none of these four
  std::optional<TPMActionStatus> Status;
  std::optional<bool> Hidden;
  std::optional<TDateTime> EndTime;
  bool Result = true, HasChildErrors = false;
};

// What one of them has said.
struct TMessageRow {
  static constexpr const char* Table = "PMMessages (ParentID, Message, Tag)";
  auto Values() const { return std::tie(ParentID, Message, Tag); }

  int64_t ParentID = 0;
  Bytes Message;
  TStatusTag Tag = TStatusTag::Information;
};

}  // namespace Orvane
