#include "Core/BuildLog/LogQueries.h"

#include "Core/BuildLog/LogSchema.h"
#include "Core/Utils/Strings/StringLines.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Orvane {
namespace {

constexpr char BuildColumns[] =
    "SELECT BuildID, BuildTitle, StartedBy, LastError, LogID, StartTime, EndTime, Result, BuildStopped, Deleted, "
    "TotalActions, SuccessfulActions, ErrorActions, SkippedActions, IgnoredActions FROM PMBuildHistory ";

std::optional<TDateTime> GetOptionalDate(const TSQLiteQuery& row, int column) {
  return row.IsNull(column) ? std::nullopt : std::optional<TDateTime>(row.GetDouble(column));
}

TPMBuildHistoryItem ReadBuild(const TSQLiteQuery& row) {
  return {.BuildID = row.GetText(0),
          .BuildTitle = row.GetText(1),
          .StartedBy = row.GetText(2),
          .LastError = row.GetText(3),
          .LogID = row.GetInt(4),
          .StartTime = row.GetDouble(5),
          .EndTime = GetOptionalDate(row, 6),
          .Result = row.Get<bool>(7),
          .BuildStopped = row.Get<bool>(8),
          .Deleted = row.Get<bool>(9),
          .TotalActions = row.Get<int32_t>(10),
          .SuccessfulActions = row.Get<int32_t>(11),
          .ErrorActions = row.Get<int32_t>(12),
          .SkippedActions = row.Get<int32_t>(13),
          .IgnoredErrors = row.Get<int32_t>(14)};
}

std::optional<TPMBuildHistoryItem> ReadFirstBuild(TSQLiteQuery& query) {
  return query.Next() ? std::optional(ReadBuild(query)) : std::nullopt;
}

constexpr char ItemColumns[] =
    "SELECT LogID, ParentID, LogType, ActionID, ItemName, ActionType, Instance, Status, Result, "
    "EXISTS (SELECT 1 FROM PMLog AS Child WHERE Child.ParentID = PMLog.LogID), "
    "EXISTS (SELECT 1 FROM PMMessages WHERE PMMessages.ParentID = PMLog.LogID), StartTime, EndTime "
    "FROM PMLog WHERE ";

TPMLogItem ReadItem(const TSQLiteQuery& row) {
  const bool isTarget = row.Get<TLogType>(2) == TLogType::Target;
  return {.LogID = row.GetInt(0),
          .ParentLogID = row.GetInt(1),
          .LogItemType = isTarget ? TLogItemType::liActionList : TLogItemType::liAction,
          .ActionID = row.GetText(3),
          .LogTitle = row.GetText(4),
          .ActionType = row.GetText(5),
          .Instance = row.Get<int32_t>(6),
          .Status = row.Get<TPMActionStatus>(7),
          .Result = row.Get<bool>(8),
          .HasChildActions = row.Get<bool>(9),
          .HasMessages = row.Get<bool>(10),
          .StartTime = row.GetDouble(11),
          .EndTime = GetOptionalDate(row, 12)};
}

// ---- Statistics ----

constexpr char EndedBuilds[] =
    "SELECT StartTime, Result FROM PMBuildHistory WHERE EndTime IS NOT NULL "
    "AND Result IS NOT NULL AND (?1 <= 1 OR StartTime > ?1) "
    "AND (?2 <= 1 OR StartTime < ?2 + 1) ORDER BY rowid";

void CountBuild(TStatsObj& object, bool succeeded) { (succeeded ? object.Success : object.Fail)++; }

// Weeks begin on Monday, and belong to the year that has their Thursday.
int WeekOfYear(TDateTime date) {
  const double thursday = std::floor(date) - (DayOfWeek(date) + 6) % 7 + 3;
  const double newYear = EncodeDateTime({.Year = DecodeDateTime(thursday).Year, .Month = 1, .Day = 1});
  return int(thursday - newYear) / 7 + 1;
}

std::vector<TStatsObj> MakeBuckets(TStatsType type) {
  std::vector<TStatsObj> buckets;
  const TDateTime monday = 2;
  switch (type) {
    case TStatsType::bsTimeOfDay:
      for (int hour = 0; hour < 24; hour++) buckets.push_back({IntToText(hour) + u":00"});
      break;
    case TStatsType::bsDayOfWeek:
      for (int day = 0; day < 7; day++) buckets.push_back({FormatDateTime(u"dddd", monday + day)});
      break;
    case TStatsType::bsByDay: break;  // as they come
    case TStatsType::bsByWeek:
      for (int week = 1; week <= 53; week++) buckets.push_back({IntToText(week)});
      break;
    case TStatsType::bsByMonth:
      for (int month = 1; month <= 12; month++)
        buckets.push_back({FormatDateTime(u"mmmm", EncodeDateTime({.Year = 2000, .Month = month, .Day = 1}))});
      break;
  }
  return buckets;
}

TStatsObj& BucketOf(TDateTime start, TStatsType type, std::vector<TStatsObj>& buckets) {
  switch (type) {
    case TStatsType::bsTimeOfDay: return buckets[size_t(DecodeDateTime(start).Hour)];
    case TStatsType::bsDayOfWeek: return buckets[size_t(DayOfWeek(start) + 6) % 7];
    case TStatsType::bsByWeek: return buckets[size_t(WeekOfYear(start)) - 1];
    case TStatsType::bsByMonth: return buckets[size_t(DecodeDateTime(start).Month) - 1];
    case TStatsType::bsByDay: break;
  }
  const Text day = FormatDateTime(u"ddddd", start);
  const auto known = std::ranges::find(buckets, day, &TStatsObj::Item);
  return known != buckets.end() ? *known : buckets.emplace_back(TStatsObj{day});
}

}  // namespace

// ---- Builds ----

int32_t TPMLogQueries::GetLogCount() {
  return int32_t(*FDatabase.FindInt("SELECT count(*) FROM PMBuildHistory WHERE NOT Deleted"));
}

std::vector<TPMBuildHistoryItem> TPMLogQueries::GetBuildHistory(bool getDeletedBuilds, bool byDateDesc) {
  std::vector<TPMBuildHistoryItem> builds;
  TSQLiteQuery query(FDatabase, Bytes(BuildColumns) + "WHERE ? OR NOT Deleted ORDER BY StartTime");
  for (query.Open(getDeletedBuilds); query.Next();) builds.push_back(ReadBuild(query));
  if (byDateDesc) std::ranges::reverse(builds);
  return builds;
}

std::optional<TPMBuildHistoryItem> TPMLogQueries::GetBuildHistoryItemByID(const Text& buildID) {
  TSQLiteQuery query(FDatabase, Bytes(BuildColumns) + "WHERE BuildID = ?");
  return ReadFirstBuild(query.Open(buildID));
}

std::optional<TPMBuildHistoryItem> TPMLogQueries::GetLatestBuildHistoryItem(const Text& serverProjectID) {
  TSQLiteQuery query(FDatabase, Bytes(BuildColumns) +
                                    "WHERE NOT Deleted AND (?1 = '' OR ServerProjectID = ?1) "
                                    "ORDER BY LogID DESC LIMIT 1");
  return ReadFirstBuild(query.Open(serverProjectID));
}

int32_t TPMLogQueries::GetActionCountOfLastGoodBuild() {
  const auto count = FDatabase.FindInt(
      "SELECT TotalActions FROM PMBuildHistory WHERE Result AND NOT BuildStopped AND EndTime IS NOT NULL "
      "ORDER BY LogID DESC LIMIT 1");
  return int32_t(count.value_or(0));
}

TStatsObj TPMLogQueries::GetBuildSuccessRatio(const TStatsRange& range) {
  TStatsObj ratio;
  TSQLiteQuery query(FDatabase, EndedBuilds);
  for (query.Open(range.FromDate, range.ToDate); query.Next();) CountBuild(ratio, query.Get<bool>(1));
  return ratio;
}

std::vector<TStatsObj> TPMLogQueries::GetBuildHistoryStats(TStatsType type, bool showSuccess, bool showFail,
                                                           const TStatsRange& range) {
  auto buckets = MakeBuckets(type);
  const bool showAll = showSuccess == showFail;
  TSQLiteQuery query(FDatabase, EndedBuilds);
  for (query.Open(range.FromDate, range.ToDate); query.Next();) {
    const bool succeeded = query.Get<bool>(1);
    if (showAll || succeeded == showSuccess) CountBuild(BucketOf(query.GetDouble(0), type, buckets), succeeded);
  }
  return buckets;
}

// ---- What is in one ----

template <class... Values>
std::vector<TPMLogItem> TPMLogQueries::FindItems(const Text& buildID, BytesView condition,
                                                 const Values&... values) {
  std::vector<TPMLogItem> items;
  TSQLiteQuery query(FDatabase, Bytes(ItemColumns).append(condition));
  for (query.Open(buildID, values...); query.Next();) items.push_back(ReadItem(query));
  return items;
}

std::vector<TPMLogItem> TPMLogQueries::GetLogItems(const Text& buildID, int64_t parentLogID, bool includeHidden) {
  return FindItems(
      buildID, "+BuildID = ? AND ParentID = ? AND (? OR ifnull(Hidden, 0) = 0 OR Status IN (6, 7)) ORDER BY LogID",
      parentLogID, includeHidden);
}

std::optional<TPMLogItem> TPMLogQueries::GetLogEntry(const Text& buildID, int64_t logID) {
  const auto items = FindItems(buildID, "BuildID = ? AND LogID = ?", logID);
  return items.empty() ? std::nullopt : std::optional(items.front());
}

std::vector<TPMLogMessageItem> TPMLogQueries::GetMessagesForLogItem(const Text& buildID, int64_t logID) {
  std::vector<TPMLogMessageItem> lines;
  TSQLiteQuery query(FDatabase,
                     "SELECT Message, Tag FROM PMMessages WHERE ParentID = ?1 AND EXISTS "
                     "(SELECT 1 FROM PMLog WHERE LogID = ?1 AND BuildID = ?2) ORDER BY MessageID");
  for (query.Open(logID, buildID); query.Next();)
    SplitStr(query.GetText(0), [&](TextView line) { lines.push_back({Text(line), query.Get<TStatusTag>(1)}); });
  return lines;
}

std::vector<TPMLogItem> TPMLogQueries::GetActionsInError(const Text& buildID, int limit) {
  constexpr BytesView failed =
      "BuildID = ? AND LogType = 3 AND NOT Result AND Status NOT IN (4, 9) ORDER BY LogID ";
  if (limit == 1) return FindItems(buildID, Bytes(failed) + "DESC LIMIT 1");
  return FindItems(buildID, Bytes(failed) + "LIMIT ?", limit > 0 ? limit : -1);
}

std::vector<TPMLogItem> TPMLogQueries::GetIgnoredActionsInError(const Text& buildID) {
  return FindItems(buildID, "BuildID = ? AND LogType = 3 AND Status = 7 ORDER BY LogID");
}

std::vector<TPMLogItem> TPMLogQueries::GetLogsForAction(const Text& buildID, const Text& actionID) {
  return FindItems(buildID, "BuildID = ? AND LogType = 3 AND ActionID = ? ORDER BY LogID", actionID);
}

std::vector<TPMLogItem> TPMLogQueries::FindActionsWithDescription(const Text& buildID, const Text& searchText) {
  TextView text = searchText;
  bool inTitles = true, inMessages = true;
  if (StartsText(text, u"action:")) text.remove_prefix(7), inMessages = false;
  else if (StartsText(text, u"message:")) text.remove_prefix(8), inTitles = false;
  return FindItems(buildID,
                   "BuildID = ?1 AND ((?2 AND LogType = 3 AND ContainsText(ItemName, ?4)) OR "
                   "(?3 AND EXISTS (SELECT 1 FROM PMMessages WHERE ParentID = PMLog.LogID "
                   "AND Message <> '@ENDGROUP' AND "  // the marks of groups are no text, but their names are
                   "ContainsText(substr(Message, iif(Message GLOB '@STARTGROUP@*', 15, 1)), ?4)))) "
                   "ORDER BY LogID",
                   inTitles, inMessages, text);
}

}  // namespace Orvane
