#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/BuildLog/LogQueries.h"
#include "Core/BuildLog/LogSchema.h"
#include "Core/BuildLog/LogWriter.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Object.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace Orvane {

// The log file of a project: builds are written into it while anybody reads it, from any thread. While it is
// closed, there are no builds, and what is written is lost.
class TPMLogArchive : public TObject {
public:
  TPMLogArchive();
  ~TPMLogArchive() override;

  // Makes the file when it is missing, for whoever may read it. A damaged one is put aside under another name,
  // which ReportGlobalError tells, and a new one begun. Whatever else is wrong is raised, and touches nothing.
  void Open(const Text& fileName, const TDBProgressCallback& onProgress = {},
            FileSystem::SaveFor who = FileSystem::SaveFor::Everyone);
  void OpenReadOnly(const Text& fileName);  // also while another process writes it
  void Close();                             // a build that still runs is marked as terminated
  void SaveAs(const Text& fileName, bool overwriteExisting);  // and goes on in that file
  bool GetIsOpen() const;
  Text GetFileName() const;  // empty while it is closed
  void PackLogfile(const TDBProgressCallback& onProgress = {});  // gives back the space of what was deleted

  // How many builds keep their logs: at least one.
  int GetMaxEntries() const;
  void SetMaxEntries(int value);

  // ---- Reading: LogQueries.h tells of these ----

  int32_t GetLogCount() { return Ask(&TPMLogQueries::GetLogCount); }
  std::vector<TPMBuildHistoryItem> GetBuildHistory(bool getDeletedBuilds = false, bool byDateDesc = true) {
    return Ask(&TPMLogQueries::GetBuildHistory, getDeletedBuilds, byDateDesc);
  }
  std::optional<TPMBuildHistoryItem> GetBuildHistoryItemByID(const Text& buildID) {
    return Ask(&TPMLogQueries::GetBuildHistoryItemByID, buildID);
  }
  std::optional<TPMBuildHistoryItem> GetLatestBuildHistoryItem(const Text& serverProjectID = {}) {
    return Ask(&TPMLogQueries::GetLatestBuildHistoryItem, serverProjectID);
  }
  int32_t GetActionCountOfLastGoodBuild() { return Ask(&TPMLogQueries::GetActionCountOfLastGoodBuild); }
  TStatsObj GetBuildSuccessRatio(const TStatsRange& range = {}) {
    return Ask(&TPMLogQueries::GetBuildSuccessRatio, range);
  }
  std::vector<TStatsObj> GetBuildHistoryStats(TStatsType type, bool showSuccess = true, bool showFail = true,
                                              const TStatsRange& range = {}) {
    return Ask(&TPMLogQueries::GetBuildHistoryStats, type, showSuccess, showFail, range);
  }
  std::vector<TPMLogItem> GetLogItems(const Text& buildID, int64_t parentLogID, bool includeHidden = false) {
    return Ask(&TPMLogQueries::GetLogItems, buildID, parentLogID, includeHidden);
  }
  std::optional<TPMLogItem> GetLogEntry(const Text& buildID, int64_t logID) {
    return Ask(&TPMLogQueries::GetLogEntry, buildID, logID);
  }
  std::vector<TPMLogMessageItem> GetMessagesForLogItem(const Text& buildID, int64_t logID) {
    return Ask(&TPMLogQueries::GetMessagesForLogItem, buildID, logID);
  }
  std::vector<TPMLogItem> GetActionsInError(const Text& buildID, int limit = 0) {
    return Ask(&TPMLogQueries::GetActionsInError, buildID, limit);
  }
  std::vector<TPMLogItem> GetIgnoredActionsInError(const Text& buildID) {
    return Ask(&TPMLogQueries::GetIgnoredActionsInError, buildID);
  }
  std::vector<TPMLogItem> GetLogsForAction(const Text& buildID, const Text& actionID) {
    return Ask(&TPMLogQueries::GetLogsForAction, buildID, actionID);
  }
  std::vector<TPMLogItem> FindActionsWithDescription(const Text& buildID, const Text& searchText) {
    return Ask(&TPMLogQueries::FindActionsWithDescription, buildID, searchText);
  }

  // Exports what is written by now into a file. A running build goes on meanwhile, unless its log was deleted.
  void ExportBuildLog(TPMLogExport what);

  // ---- Writing ----

  void DeleteBuildLog(const Text& buildID);  // its history stays
  void Clear();
  // After an error, which is raised once, only the end of that build is written. A damaged file is dealt with as
  // when it is opened. When the file was deleted meanwhile, the end of the build raises that, and the next build
  // begins a new one.
  template <class Record> void Write(const Record& message) {
    constexpr bool isStart = std::is_same_v<Record, TCoreBuildStartMessage>;
    constexpr bool isEnd = std::is_same_v<Record, TCoreBuildEndMessage>;
    WriteWith([&](TPMLogWriter& writer) { writer.Write(message); }, isStart, isEnd);
  }
  // Makes all messages of the build readable for others, and safe from the death of this process. While
  // messages come, this happens every two seconds by itself; the writer calls it when no more come.
  void Commit();
  void WaitForBuildFinish();

private:
  struct TFile;
  using TWork = std::function<void(TPMLogWriter& writer)>;
  using Clock = std::chrono::steady_clock;

  template <class Result, class... Parameters, class... Values>
  Result Ask(Result (TPMLogQueries::*question)(Parameters...), const Values&... values) {
    std::lock_guard lock(FLock);
    if (TPMLogQueries* queries = GetQueries()) return (queries->*question)(values...);
    return {};
  }
  TPMLogQueries* GetQueries();
  TFile& GetWritableFile();
  void WriteWith(const TWork& work, bool isStart, bool isEnd);
  void ReplaceDeletedFile();
  Text TryWrite(const TWork& work);
  void WriteEndAgain(const TWork& work);
  void Replace(std::unique_ptr<TFile> file);
  Text BeginAnew(const Text& fileName, FileSystem::SaveFor who, const Exception& error);

  mutable std::mutex FLock;  // guards all below
  std::unique_ptr<TFile> FFile;
  int FMaxEntries = 25;
  Clock::time_point FLastCommit;
  std::condition_variable FBuildChanged;
};

}  // namespace Orvane
