/*
 * Turns the messages of a running build into rows of three SQLite tables: PMLog for the build, its
 * targets and actions, PMMessages for their texts, and PMBuildHistory for one line per build. A
 * start message writes the first rows in a transaction of their own and then opens a long one,
 * which lasts until the build ends. New rows wait in FItems and FMessages; a later change goes
 * into the waiting row if it is still there, and by UPDATE into the file otherwise. LogIDs are
 * counted on in memory, so that a row can be a parent before it is written.
 */
#include "Core/BuildLog/LogWriter.h"

#include "Core/BuildLog/LogQueries.h"
#include "Core/BuildLog/LogSchema.h"
#include "Runtime/Guid.h"

namespace Orvane {
namespace {

// When FRows reaches this size it is emptied as a whole, not entry by entry; FindRow then fills it
// again from the table.
constexpr size_t MostRowsKnown = 10'000;

std::optional<TextView> OrNull(TextView text) { return text.empty() ? std::nullopt : std::optional(text); }

// Titles stand in one line, and in quotes.
Text ToTitle(TextView text) {
  // Quotes become spaces as line breaks do, so that Build "x64" is kept as Build  x64 with a space
  // at either side of x64.
  Text title = ReplaceAll(text, CrLf, u" ");
  for (char16_t& c : title)
    if (c == u'\'' || c == u'"') c = u' ';
  return title;
}

}  // namespace

TPMLogWriter::TPMLogWriter(TSQLite& database) : FDatabase(database) {
  // The history goes on for years, but only the latest builds are looked for at the start and the end of each.
  FDatabase.Run(
      "CREATE INDEX IF NOT EXISTS HistoryOfKept ON PMBuildHistory (StartTime, LogID) WHERE NOT Deleted");
  // No build runs in this object yet, so each one found here gets its own transaction in
  // Atomically.
  EndUnfinishedBuilds();
}

// ---- Transactions ----

void TPMLogWriter::Commit() {
  // Rows still in the queues are in no transaction yet; committed without this, they would be
  // missing for other readers.
  WriteWhatWaits();
  // Should this process be killed, its build has run until now.
  if (IsInBuild()) FDatabase.Run("UPDATE PMLog SET EndTime = ? WHERE LogID = ?", Now(), FBuildLogID);
  // Only the row in PMLog has got an end time by now. The one in PMBuildHistory keeps NULL until
  // EndBuild, and by that EndUnfinishedBuilds recognises a killed build.
  FDatabase.Commit();
  // When work in Atomically has called LeaveBuild, IsInBuild is false by now: the end time stays
  // as EndBuild set it, and no new transaction is begun.
  if (IsInBuild()) FDatabase.Begin();
}

void TPMLogWriter::GiveUp(const Text& reason) {
  // Set before the rescue starts, so that HasGivenUp holds whatever comes of it.
  FProblem = reason;
  const auto tryTo = [&](auto keep) {
    try {
      // SQLite rolls back by itself after some errors. Without this check the remaining rows would
      // then be written outside a transaction, one by one.
      if (!IsInBuild() || !FDatabase.IsInTransaction()) return false;
      keep();
      return true;
    } catch (const ESQLiteError&) {
      return false;  // an unfinished transaction is rolled back
    }
  };
  const auto keepAll = [&](auto& rows) {  // but those that can't be written: one of them may be what has failed
    while (!rows.IsEmpty())
      if (!tryTo([&] { rows.WriteFirst(); })) rows.DropFirst();
  };
  // When nothing can be written any more, each round fails and drops a row, so that the queues
  // still end up empty and no later write meets the bad row again.
  keepAll(FItems);
  keepAll(FMessages);
  tryTo([&] { FDatabase.Commit(); });
  // The long transaction isn't begun again. The end of the build therefore takes the second way
  // through Atomically, with a transaction of its own.
  FDatabase.Rollback();
}

// To be asked before LeaveBuild, which clears FProblem.
Text TPMLogWriter::GetComplaint() const { return u"The log of this build is incomplete: " + FProblem; }

template <class Work> void TPMLogWriter::Atomically(Work work) {
  // What waits goes in first, because the work changes and counts rows by SQL, which doesn't see
  // the queues.
  WriteWhatWaits();
  // During a build the work joins the long transaction, and Commit then makes it lasting together
  // with all that the build has written so far. Commit also begins the next transaction if the
  // build goes on.
  if (FDatabase.IsInTransaction()) {
    work();
    return Commit();
  }
  TSQLiteTransaction transaction(FDatabase);
  work();
  transaction.Commit();
}

// ---- Builds ----

// Unfinished builds belong to killed processes, as only one process at a time writes to a log.
void TPMLogWriter::EndUnfinishedBuilds() {
  struct TUnfinished {
    Text BuildID;
    int64_t LogID;
    TDateTime LastSeen;
  };
  std::vector<TUnfinished> unfinished;
  // LastSeen is the latest time found in any row of the build: with starts at 10:00 and 10:07 and
  // one end at 10:05 it is 10:07. ifnull is needed because max of two values gives NULL as soon as
  // one is NULL. A build without rows has no LastSeen and is left alone.
  TSQLiteQuery& query = FDatabase.Prepared(
      "SELECT BuildID, LogID, (SELECT max(max(StartTime), ifnull(max(EndTime), 0)) FROM PMLog "
      "WHERE PMLog.BuildID = PMBuildHistory.BuildID) AS LastSeen FROM PMBuildHistory "
      "WHERE EndTime IS NULL AND NOT Deleted AND LastSeen IS NOT NULL");
  for (query.Open(); query.Next();)
    unfinished.push_back({query.GetText(0), query.GetInt(1), query.GetDouble(2)});
  // The list is complete before the first change, as EndBuild updates the very table that the
  // query reads.
  for (auto& build : unfinished)
    Atomically([&] {
      // The actions are counted before EndBuild runs. It gives an end time to those that were cut
      // off, and they would then count as ended.
      EndBuild(build.BuildID, build.LogID, CountActions(build.BuildID, build.LogID),
               {.Time = build.LastSeen, .IsStopped = true, .LastError = Text(cBuildTerminated)});
    });
}

void TPMLogWriter::Write(const TCoreBuildStartMessage& message) {
  // A start while a build is still open means that its end was never told; it is closed before its
  // IDs are overwritten.
  if (IsInBuild()) TerminateBuild();
  FProblem.clear();
  EndUnfinishedBuilds();
  {
    const TSQLiteHaste haste(FDatabase);
    TSQLiteTransaction transaction(FDatabase);
    // A restart may take up a build that EndUnfinishedBuilds has just marked as terminated;
    // ContinueBuild takes its end time away again. Without an earlier build, a restart is written
    // as a new one.
    if (!message.IsRestart || !ContinueBuild()) StartBuild(message);
    transaction.Commit();  // so that others see at once that there is one
  }
  FDatabase.Begin();
  // New rows are numbered on from here: if the highest LogID is 41, the first target gets 42. This
  // holds only while nobody else adds rows to PMLog. The table can't be empty, as the build's own
  // row is in it.
  FLastLogID = FDatabase.FindInt("SELECT max(LogID) FROM PMLog").value();
  FServerProjectID = message.ServerProjectID;
}

bool TPMLogWriter::ContinueBuild() {
  const auto latest = TPMLogQueries(FDatabase).GetLatestBuildHistoryItem(FServerProjectID);
  if (!latest) return false;
  // From here on IsInBuild is true, and new rows are added under the old BuildID, below the old
  // first row.
  FBuildID = latest->BuildID;
  FBuildLogID = latest->LogID;
  FDatabase.Run("UPDATE PMLog SET EndTime = NULL, Result = 1 WHERE LogID = ?", FBuildLogID);
  FDatabase.Run("UPDATE PMBuildHistory SET EndTime = NULL, Result = 1 WHERE BuildID = ?", FBuildID);
  return true;
}

void TPMLogWriter::StartBuild(const TCoreBuildStartMessage& message) {
  const Text buildID = NewGUIDString();
  FDatabase.Run("INSERT INTO PMLog (BuildID, LogType, StartTime, ItemName, Result) VALUES (?, ?, ?, ?, 1)",
                buildID, TLogType::Build, message.MessageDateTime, message.ProjectFile);
  // Must be read before the next INSERT, which changes the last ID.
  FBuildLogID = FDatabase.GetLastInsertID();
  FDatabase.Run(
      "INSERT INTO PMBuildHistory (BuildID, LogID, ServerProjectID, StartTime, BuildTitle, "
      "BuildAutoStarted, Deleted, BuildStopped, StartedBy, Result) VALUES (?, ?, ?, ?, ?, ?, 0, 0, ?, 1)",
      buildID, FBuildLogID, OrNull(message.ServerProjectID), message.MessageDateTime, message.ProjectFile,
      message.IsAutoStart, message.StartedBy);
  // Set last, so that IsInBuild stays false if one of the inserts raises.
  FBuildID = buildID;
}

void TPMLogWriter::Write(const TCoreBuildSetLogTitleMessage& message) {
  const Text title = ToTitle(message.LogTitle);
  // The build's own row is never queued, so both tables can be updated directly.
  FDatabase.Run("UPDATE PMLog SET ItemName = ? WHERE LogID = ?", title, FBuildLogID);
  FDatabase.Run("UPDATE PMBuildHistory SET BuildTitle = ? WHERE BuildID = ?", title, FBuildID);
}

void TPMLogWriter::Write(const TCoreBuildEndMessage& message) {
  if (!HasGivenUp()) Commit();  // the end must not be lost with what was before it
  // Needs FBuildID and FRows to find the action, and so has to come before LeaveBuild.
  Text error = GetLastErrorText(message.ErrorActionID, message.ErrorActionInstance);
  // The complaint comes first, and the error of the action, if there is one, on the lines below
  // it.
  if (HasGivenUp()) error = Concat({GetComplaint(), error.empty() ? u"" : CrLf, error});
  Atomically([&] {
    EndBuild(FBuildID, FBuildLogID, FCounts,
             {.Time = message.MessageDateTime,
              .Result = message.BuildResult,
              .IsStopped = message.BuildStopped,
              .ErrorActionID = Text(message.ErrorActionID),
              .LastError = error});
    LeaveBuild();
    // Comes after EndBuild in the same transaction, so that the end of the build and the deletion
    // of old rows are committed together.
    DeleteOldBuilds();
  });
}

void TPMLogWriter::TerminateBuild() {
  // Old builds aren't deleted here; that waits for the next build that ends with a message.
  Atomically([&] {
    EndBuild(FBuildID, FBuildLogID, FCounts,
             {.Time = Now(), .IsStopped = true, .LastError = Text(cBuildTerminated)});
    LeaveBuild();
  });
}

void TPMLogWriter::TActionCounts::Add(TPMActionStatus status) {
  // Total also counts a status that has no column of its own, so it can be greater than the sum of
  // the other four.
  Total++;
  switch (status) {
    case TPMActionStatus::bsCompleted: Successful++; break;
    case TPMActionStatus::bsSkipped:
    case TPMActionStatus::bsCompletedSkipped: Skipped++; break;
    case TPMActionStatus::bsError: Failed++; break;
    case TPMActionStatus::bsErrorIgnored: Ignored++; break;
    default: break;
  }
}

// The rows of a build stand behind its first one. The "+" makes the database read them in order, not one by
// one through an index.
TPMLogWriter::TActionCounts TPMLogWriter::CountActions(const Text& buildID, int64_t logID) {
  TActionCounts counts;
  TSQLiteQuery query(FDatabase,
                     "SELECT Status FROM PMLog WHERE LogID > ? AND LogType = 3 AND EndTime IS NOT NULL "
                     "AND +BuildID = ?");
  // Goes through the same Add as FCounts does while a build runs, so that both ways of counting
  // sort a status alike.
  for (query.Open(logID, buildID); query.Next();) counts.Add(query.Get<TPMActionStatus>(0));
  return counts;
}

void TPMLogWriter::EndBuild(const Text& buildID, int64_t logID, const TActionCounts& counts,
                            const TBuildEnd& end) {
  FDatabase.Run(
      "UPDATE PMBuildHistory SET EndTime = ?, Result = ?, BuildStopped = ?, ErrorActionID = ?, LastError = ?, "
      "TotalActions = ?, SuccessfulActions = ?, SkippedActions = ?, ErrorActions = ?, IgnoredActions = ? "
      "WHERE BuildID = ?",
      end.Time, end.Result, end.IsStopped, OrNull(end.ErrorActionID), end.LastError, counts.Total,
      counts.Successful, counts.Skipped, counts.Failed, counts.Ignored, buildID);
  // The build's row may already hold an end time from Commit, so it is set without a condition.
  // The statement after it touches only rows that have none.
  FDatabase.Run("UPDATE PMLog SET Result = ?, EndTime = ? WHERE LogID = ?", end.Result, end.Time, logID);
  // No action of the build runs any more.
  FDatabase.Run("UPDATE PMLog SET EndTime = ? WHERE LogID >= ? AND EndTime IS NULL AND +BuildID = ?", end.Time,
                logID, buildID);
}

void TPMLogWriter::LeaveBuild() {
  // This alone makes IsInBuild false.
  FBuildID.clear();
  FProblem.clear();
  // FindRow trusts this map without looking at the BuildID. An entry left here would lead the same
  // action in the next build to a row of this one.
  FRows.clear();
  FOpenGroups.clear();
  FCounts = {};
}

Text TPMLogWriter::GetLastErrorText(TextView actionID, int32_t instance) {
  const auto logID = FindRow(actionID, instance);
  if (!logID) return {};
  std::vector<Text> lines;
  // The inner query takes the newest 20 messages, the outer one puts them back in order: of 50
  // messages, the 31st to the 50th are shown. Marks of groups are left out and don't count towards
  // the 20.
  TSQLiteQuery messages(FDatabase,
                        "SELECT Message FROM (SELECT MessageID, Message FROM PMMessages WHERE ParentID = ? "
                        "AND Message NOT GLOB '@STARTGROUP@*' AND Message <> '@ENDGROUP' "
                        "ORDER BY MessageID DESC LIMIT 20) ORDER BY MessageID");
  for (messages.Open(*logID); messages.Next();) lines.push_back(messages.GetText(0));
  TSQLiteQuery action(FDatabase, "SELECT ItemName, ActionName FROM PMLog WHERE LogID = ?");
  if (!action.Open(*logID).Next()) return {};  // its row is among those that couldn't be written
  return Concat(
      {u"Action \"", action.GetText(0), u"\" [", action.GetText(1), u"] failed.", CrLf, Join(lines, CrLf)});
}

void TPMLogWriter::DeleteOldBuilds() {
  std::vector<Text> old;
  // SQLite takes OFFSET only after a LIMIT, and -1 means no limit. With FMaxEntries at 25 and 27
  // builds, the two oldest are found.
  TSQLiteQuery query(FDatabase,
                     "SELECT BuildID FROM PMBuildHistory WHERE NOT Deleted "
                     "ORDER BY StartTime DESC, LogID DESC LIMIT -1 OFFSET ?");
  for (query.Open(FMaxEntries); query.Next();) old.push_back(query.GetText(0));
  // Runs after the query is through, because DeleteRows sets the column Deleted by which it
  // selects.
  for (const Text& buildID : old) DeleteRows(buildID);
}

void TPMLogWriter::DeleteRows(const Text& buildID) {
  // Messages go first: they are found only through the rows of PMLog that the next statement
  // deletes. The three statements belong together, so callers wrap them in Atomically.
  FDatabase.Run("DELETE FROM PMMessages WHERE ParentID IN (SELECT LogID FROM PMLog WHERE BuildID = ?)", buildID);
  FDatabase.Run("DELETE FROM PMLog WHERE BuildID = ?", buildID);
  FDatabase.Run("UPDATE PMBuildHistory SET Deleted = 1, LogID = 0 WHERE BuildID = ?", buildID);
}

void TPMLogWriter::DeleteBuild(const Text& buildID) {
  if (IsInBuild() && SameText(buildID, FBuildID)) throw Exception(u"Can't delete the log of a build that runs");
  // While another build runs, this also commits what that build has written so far.
  Atomically([&] { DeleteRows(buildID); });
}

void TPMLogWriter::DeleteAllData() {
  // Any running build forbids this, as FRows and FBuildLogID would go on pointing to rows that are
  // gone.
  if (IsInBuild()) throw Exception(u"Can't delete the log of a build that runs");
  Atomically([&] {
    FDatabase.Run("DELETE FROM PMMessages");
    FDatabase.Run("DELETE FROM PMLog");
    FDatabase.Run("UPDATE PMBuildHistory SET Deleted = 1, LogID = 0");
  });
}

// ---- Rows ----

std::optional<int64_t> TPMLogWriter::FindRow(TextView id, int32_t instance) {
  if (id.empty()) return {};
  const auto known = FRows.find(id);
  // The map holds one run per ID. Another instance of a known ID isn't a miss for good: it is
  // looked up in the table.
  if (known != FRows.end() && known->second.Instance == instance) return known->second.LogID;
  // The query below can't see rows that wait.
  FItems.Write();
  const auto row = FDatabase.FindInt("SELECT LogID FROM PMLog WHERE BuildID = ? AND ActionID = ? AND Instance = ?",
                                     FBuildID, id, instance);
  // An ID that is already known keeps its entry. If run 3 is in the map and run 2 is asked for,
  // run 2 comes from the table and run 3 stays at hand.
  if (row && known == FRows.end()) FRows.emplace(id, TRow{instance, *row});
  return row;
}

int64_t TPMLogWriter::RowOfAction(TextView id, int32_t instance, TextView message) {
  // For messages that make no sense without their action; those that can do without a row call
  // FindRow themselves.
  if (const auto row = FindRow(id, instance)) return *row;
  throw Exception(
      Concat({u"Unable to find parent id of action. ActionID: ", id, u" Instance: ", IntToText(instance),
              u" Message: ", message, u" PLEASE REPORT THIS ERROR WITH AS MUCH INFORMATION AS POSSIBLE"}));
}

// Gives the LogID of the new row.
int64_t TPMLogWriter::AddRow(TextView id, int32_t instance) {
  // Uses up a LogID, so the caller has to queue the row with it at once. FindWaiting relies on
  // numbers without gaps.
  const TRow row{instance, ++FLastLogID};
  if (const auto known = FRows.find(id); known != FRows.end()) {
    // A new run of the same action or target takes the place of the earlier one.
    known->second = row;
    return row.LogID;
  }
  if (FRows.size() >= MostRowsKnown) FRows.clear();  // FindRow reads them from the file again
  FRows.emplace(id, row);
  return row.LogID;
}

// Rows that wait follow each other.
TItemRow* TPMLogWriter::FindWaiting(std::optional<int64_t> row) {
  // If the first waiting row has LogID 120, row 123 is the fourth in the queue, at index 3, and
  // row 119 is already in the file. The pointer is good only until the queue changes.
  const bool isWritten = !row || FItems.IsEmpty() || *row < FItems.First().LogID;
  return isWritten ? nullptr : &FItems[size_t(*row - FItems.First().LogID)];
}

void TPMLogWriter::AddMessage(int64_t parent, TextView text, TStatusTag tag) {
  FMessages.Add({parent, ToUtf8(text), tag});
}

void TPMLogWriter::WriteWhatWaits() {
  FItems.Write();
  FMessages.Write();
}

// ---- Targets ----

void TPMLogWriter::Write(const TCoreActionListStartMessage& message) {
  // Looked up before AddRow, which may replace the entry of the same ID. A target without a known
  // caller stands directly below the build.
  const auto caller = FindRow(message.ParentActionID, message.ParentActionInstance);
  FItems.Add({.LogID = AddRow(message.TargetCurrentID, message.ActionListInstance),
              .ParentID = caller.value_or(FBuildLogID),
              .BuildID = ToUtf8(FBuildID),
              .ActionID = ToUtf8(message.TargetCurrentID),
              .OriginalActionID = ToUtf8(message.TargetID),
              .Instance = message.ActionListInstance,
              .LogType = TLogType::Target,
              .StartTime = message.MessageDateTime,
              .ItemName = ToUtf8(message.ActionListName)});
}

void TPMLogWriter::Write(const TCoreTargetStatusMessage& message) {
  const auto parent = FindRow(message.ParentTargetID, message.ParentTargetInstance);
  // A message whose target isn't found goes to the build instead of raising an error.
  AddMessage(parent.value_or(FBuildLogID), message.MessageText, message.Status);
}

void TPMLogWriter::Write(const TCoreActionListEndMessage& message) {
  const auto row = FindRow(message.TargetCurrentID, message.ActionListInstance);
  if (TItemRow* target = FindWaiting(row)) {
    target->EndTime = message.MessageDateTime;
    target->Result = message.ActionListResult;
  } else {
    // If no row was found, it is bound as NULL. No LogID equals NULL, so nothing is changed. The
    // other updates by row rely on this too.
    FDatabase.Run("UPDATE PMLog SET EndTime = ?, Result = ? WHERE LogID = ?", message.MessageDateTime,
                  message.ActionListResult, row);
  }
}

// ---- Actions ----

int64_t TPMLogWriter::ParentOf(const TCoreActionStartMessage& message) {
  // The parent action comes first, then the target. The build itself is taken only if no parent
  // action is named but a target is, and that target is unknown. A named parent action that can't
  // be found raises, unless the target is known.
  if (const auto action = FindRow(message.ParentActionID, message.ParentActionInstance)) return *action;
  if (const auto target = FindRow(message.TargetCurrentID, message.TargetInstance)) return *target;
  if (message.ParentActionID.empty() && !message.TargetCurrentID.empty()) return FBuildLogID;
  throw Exception(
      Concat({u"Unable to find parent id of action. ActionID: ", message.ActionID, u" ActionListID: ",
              message.TargetCurrentID, u" ParentActionID: ", message.ParentActionID, u" ActionName: ",
              message.ActionName, u" ActionType: ", message.ActionClassName, u" Instance: ",
              IntToText(message.ActionInstance), u" Parent Instance: ", IntToText(message.ParentActionInstance),
              u" ActionList Instance: ", IntToText(message.TargetInstance), u" Message: ", message.ActionLogTitle,
              u" PLEASE REPORT THIS ERROR WITH AS MUCH INFORMATION AS POSSIBLE"}));
}

void TPMLogWriter::Write(const TCoreActionStartMessage& message) {
  // Found before a LogID is taken: if this raises, the numbering keeps no gap.
  const int64_t parent = ParentOf(message);
  // The message comes a moment before the action starts.
  const bool isReady = message.ActionStatus == TPMActionStatus::bsReady;
  FItems.Add({.LogID = AddRow(message.ActionID, message.ActionInstance),
              .ParentID = parent,
              .BuildID = ToUtf8(FBuildID),
              .ActionID = ToUtf8(message.ActionID),
              .OriginalActionID = ToUtf8(message.OriginalActionID),
              .Instance = message.ActionInstance,
              .StartTime = message.MessageDateTime,
              .ItemName = ToUtf8(message.ActionLogTitle),
              .ActionName = ToUtf8(message.ActionName),
              .ActionType = ToUtf8(message.ActionClassName),
              .Status = isReady ? TPMActionStatus::bsRunning : message.ActionStatus,
              .Hidden = message.ActionHidden});
}

void TPMLogWriter::Write(const TCoreActionSetLogTitleMessage& message) {
  const Text title = ToTitle(message.LogTitle);
  if (message.ActionInstance < 0) {  // all its runs
    // Some of the runs may still wait, and the UPDATE reaches only those in the table.
    FItems.Write();
    FDatabase.Run("UPDATE PMLog SET ItemName = ? WHERE BuildID = ? AND ActionID = ?", title, FBuildID,
                  message.ActionID);
    return;
  }
  const auto row = FindRow(message.ActionID, message.ActionInstance);
  if (TItemRow* action = FindWaiting(row)) action->ItemName = ToUtf8(title);
  else FDatabase.Run("UPDATE PMLog SET ItemName = ? WHERE LogID = ?", title, row);
}

void TPMLogWriter::Write(const TCoreActionStatusMessage& message) {
  const TextView text = message.MessageText;
  const int64_t action = RowOfAction(message.ActionID, message.ActionInstance, text);
  // Lines that a program prints must not open or close a group.
  const bool looksLikeMark = text.starts_with(cStartGroup) || text == cEndGroup;
  // The added space makes the text differ from a real mark, so GetLastErrorText doesn't filter it
  // out either.
  AddMessage(action, looksLikeMark ? Concat({u" ", text}) : text, message.Status);
}

void TPMLogWriter::Write(const TCoreActionStartMessageGroupMessage& message) {
  const int64_t action = RowOfAction(message.ActionID, message.ActionInstance, message.MessageGroupName);
  // For a group of type 2 named Link, 2@Link follows the prefix.
  const Text mark =
      Concat({cStartGroup, IntToText(int(message.MessageGroupType)), u"@", message.MessageGroupName});
  AddMessage(action, mark, message.Status);
  // Written at once, because the end of the group needs its MessageID. The mark was added last, so
  // the last inserted ID is its own.
  FMessages.Write();
  FOpenGroups[action].push_back(FDatabase.GetLastInsertID());
}

void TPMLogWriter::Write(const TCoreActionEndMessageGroupMessage& message) {
  const int64_t action = RowOfAction(message.ActionID, message.ActionInstance, message.GroupName);
  AddMessage(action, cEndGroup, message.Status);
  // Groups nest, so the last one opened is closed first. Its opening message takes over the status
  // of the end. An end without an open group is kept as a message but changes nothing else.
  auto& groups = FOpenGroups[action];
  if (groups.empty()) return;
  FDatabase.Run("UPDATE PMMessages SET Tag = ? WHERE MessageID = ?", message.Status, groups.back());
  groups.pop_back();
}

void TPMLogWriter::Write(const TCoreActionChildrenDoneMessage& message) {
  if (!message.HasChildErrors) return;
  // Both rows are looked up before either is changed: FindRow may write the queue, and a pointer
  // into it would not outlast that.
  for (auto row : {FindRow(message.ActionID, message.ActionInstance),
                   FindRow(message.TargetCurrentID, message.ActionListInstance)})
    if (TItemRow* item = FindWaiting(row)) item->HasChildErrors = true;
    else FDatabase.Run("UPDATE PMLog SET HasChildErrors = 1 WHERE LogID = ?", row);
}

void TPMLogWriter::Write(const TCoreActionEndMessage& message) {
  const auto row = FindRow(message.ActionID, message.ActionInstance);
  // An action that ends while its row waits is written just once, with its end already in it.
  if (TItemRow* action = FindWaiting(row)) {
    action->Status = message.ActionStatus;
    action->Result = message.ActionResult;
    action->EndTime = message.MessageDateTime;
  } else {
    FDatabase.Run("UPDATE PMLog SET Status = ?, Result = ?, EndTime = ? WHERE LogID = ?", message.ActionStatus,
                  message.ActionResult, message.MessageDateTime, row);
  }
  // The target counts as failed at once. Its own end message, if it comes later, sets the result
  // anew.
  if (!message.ActionResult) FailTarget(FindRow(message.TargetCurrentID, message.ActionListInstance));
  // An action without a row isn't counted, so that the totals match what CountActions would find.
  if (!row) return;
  FCounts.Add(message.ActionStatus);
  // Groups still open can't be closed any more once their action has ended.
  FOpenGroups.erase(*row);
}

void TPMLogWriter::FailTarget(std::optional<int64_t> row) {
  // Leaves the end time alone, as the target may still be running.
  if (TItemRow* target = FindWaiting(row)) target->Result = false;
  else FDatabase.Run("UPDATE PMLog SET Result = 0 WHERE LogID = ?", row);
}

}  // namespace Orvane
