#pragma once

#include "Core/BuildLog/LogItems.h"
#include "Core/BuildLog/SQLite.h"

namespace Orvane {

// The questions that people have about a log.
class TPMLogQueries {
public:
  explicit TPMLogQueries(TSQLite& database) : FDatabase(database) {}

  // ---- Builds ----

  int32_t GetLogCount();  // of those that still have their log
  std::vector<TPMBuildHistoryItem> GetBuildHistory(bool getDeletedBuilds, bool byDateDesc);
  std::optional<TPMBuildHistoryItem> GetBuildHistoryItemByID(const Text& buildID);
  std::optional<TPMBuildHistoryItem> GetLatestBuildHistoryItem(const Text& serverProjectID = {});
  int32_t GetActionCountOfLastGoodBuild();  // how much there will be to do
  TStatsObj GetBuildSuccessRatio(const TStatsRange& range);
  // Of the builds that succeeded, of those that failed, or of all when both are asked for or neither.
  std::vector<TStatsObj> GetBuildHistoryStats(TStatsType type, bool showSuccess, bool showFail,
                                              const TStatsRange& range);

  // ---- What is in one: rows in the order of their start ----

  // What failed is never hidden.
  std::vector<TPMLogItem> GetLogItems(const Text& buildID, int64_t parentLogID, bool includeHidden);
  std::optional<TPMLogItem> GetLogEntry(const Text& buildID, int64_t logID);
  // A line each. Groups lie between lines that LogSchema.h tells of.
  std::vector<TPMLogMessageItem> GetMessagesForLogItem(const Text& buildID, int64_t logID);
  // The first ones up to a limit, which is none from 0 down; but the last one for a limit of 1.
  std::vector<TPMLogItem> GetActionsInError(const Text& buildID, int limit);
  std::vector<TPMLogItem> GetLastErrorAction(const Text& buildID) { return GetActionsInError(buildID, 1); }
  std::vector<TPMLogItem> GetIgnoredActionsInError(const Text& buildID);
  std::vector<TPMLogItem> GetLogsForAction(const Text& buildID, const Text& actionID);
  // In titles and messages, ignoring case; "action:text" and "message:text" look only there.
  std::vector<TPMLogItem> FindActionsWithDescription(const Text& buildID, const Text& searchText);

private:
  template <class... Values>
  std::vector<TPMLogItem> FindItems(const Text& buildID, BytesView condition, const Values&... values);

  TSQLite& FDatabase;
};

}  // namespace Orvane
