#pragma once

#include "Core/BuildLog/LogRows.h"
#include "Core/BuildLog/WaitingRows.h"
#include "Core/Logging/RunMessages.h"
#include "Runtime/NameMap.h"

namespace Orvane {

// Writes what builds tell into the tables of a log, one build at a time.
class TPMLogWriter {
public:
  // Builds without an end belong to killed processes, and are marked as terminated.
  explicit TPMLogWriter(TSQLite& database);

  // How many of the latest builds keep their rows. The rows of older builds are deleted when a build ends.
  void SetMaxEntries(int count) { FMaxEntries = count; }
  bool IsInBuild() const { return !FBuildID.empty(); }

  void Write(const TCoreBuildStartMessage& message);
  void Write(const TCoreBuildSetLogTitleMessage& message);
  void Write(const TCoreBuildEndMessage& message);
  void Write(const TCoreActionListStartMessage& message);
  void Write(const TCoreTargetStatusMessage& message);
  void Write(const TCoreActionListEndMessage& message);
  void Write(const TCoreActionStartMessage& message);
  void Write(const TCoreActionSetLogTitleMessage& message);
  void Write(const TCoreActionStatusMessage& message);
  void Write(const TCoreActionStartMessageGroupMessage& message);
  void Write(const TCoreActionEndMessageGroupMessage& message);
  void Write(const TCoreActionChildrenDoneMessage& message);
  void Write(const TCoreActionEndMessage& message);

  // A build is one long transaction. What is committed of it can be read by others, and outlives this process.
  void Commit();
  // New rows are written several at a time. Most actions end until then, so that their rows are written only
  // once. Call this before reading rows by the same connection.
  void WriteWhatWaits();
  void TerminateBuild();  // it has ended without a word
  // After an error: written rows stay. Of what follows, only the end of the build is written.
  void GiveUp(const Text& reason);
  bool HasGivenUp() const { return !FProblem.empty(); }
  Text GetComplaint() const;  // what there is to say then

  void DeleteBuild(const Text& buildID);  // its history stays; raises for the present build
  void DeleteAllData();

private:
  struct TBuildEnd {
    TDateTime Time;
    bool Result = false, IsStopped = false;
    Text ErrorActionID, LastError;
  };
  // How the actions of a build have ended.
  struct TActionCounts {
    int64_t Total = 0, Successful = 0, Skipped = 0, Failed = 0, Ignored = 0;
    void Add(TPMActionStatus status);
  };
  struct TRow {
    int32_t Instance;
    int64_t LogID;
  };

  template <class Work> void Atomically(Work work);
  void EndUnfinishedBuilds();
  bool ContinueBuild();  // the latest one, if there is one
  void StartBuild(const TCoreBuildStartMessage& message);
  TActionCounts CountActions(const Text& buildID, int64_t logID);
  void EndBuild(const Text& buildID, int64_t logID, const TActionCounts& counts, const TBuildEnd& end);
  void LeaveBuild();
  void DeleteOldBuilds();
  void DeleteRows(const Text& buildID);
  Text GetLastErrorText(TextView actionID, int32_t instance);

  std::optional<int64_t> FindRow(TextView id, int32_t instance);
  int64_t RowOfAction(TextView id, int32_t instance, TextView message);
  int64_t ParentOf(const TCoreActionStartMessage& message);
  int64_t AddRow(TextView id, int32_t instance);
  TItemRow* FindWaiting(std::optional<int64_t> row);
  void FailTarget(std::optional<int64_t> row);
  void AddMessage(int64_t parent, TextView text, TStatusTag tag);

  TSQLite& FDatabase;
  int FMaxEntries = 25;

  // The IDs of the present build.
  Text FBuildID, FServerProjectID;
  Text FProblem;  // why it isn't written any more
  int64_t FBuildLogID = 0;
  int64_t FLastLogID = 0;
  TActionCounts FCounts;  // a restarted build begins anew
  TextMap<TRow> FRows;  // the latest runs of actions and targets, as many as are worth their memory
  std::unordered_map<int64_t, std::vector<int64_t>> FOpenGroups;  // the messages that open them, by action
  TWaitingRows<TItemRow> FItems{FDatabase};
  TWaitingRows<TMessageRow> FMessages{FDatabase};
};

}  // namespace Orvane
