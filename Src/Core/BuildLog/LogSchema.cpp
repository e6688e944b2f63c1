#include "Core/BuildLog/LogSchema.h"

#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

constexpr int64_t CurrentVersion = 109;

struct TLogTable {
  Bytes Name, Columns;
  std::vector<Bytes> Indexes;
};

const std::vector<TLogTable>& LogTables() {
  static const std::vector<TLogTable> tables = {
      {"PMLog",
       "LogID INTEGER PRIMARY KEY, ParentID INTEGER, BuildID TEXT COLLATE NOCASE,"
       "ActionID TEXT COLLATE NOCASE, OriginalActionID TEXT COLLATE NOCASE, Instance INTEGER, LogType INTEGER,"
       "StartTime REAL, EndTime REAL, Result INTEGER, ItemName TEXT, ActionName TEXT, ActionType TEXT,"
       "Status INTEGER, Hidden INTEGER, HasChildErrors INTEGER DEFAULT 0",
       {"CREATE INDEX LogByParent ON PMLog (ParentID)"}},  // and LogByAction, see below
      {"PMMessages",
       "MessageID INTEGER PRIMARY KEY, ParentID INTEGER, Message TEXT, Tag INTEGER",
       {"CREATE INDEX MessagesByParent ON PMMessages (ParentID)"}},
      {"PMBuildHistory",
       "BuildID TEXT NOT NULL COLLATE NOCASE, LogID INTEGER, StartTime REAL, EndTime REAL, Result INTEGER,"
       "Deleted INTEGER, BuildAutoStarted INTEGER, BuildStopped INTEGER, StartedBy TEXT, BuildTitle TEXT,"
       "UserNotes TEXT, ErrorActionID TEXT COLLATE NOCASE, LastError TEXT, ServerProjectID TEXT COLLATE NOCASE,"
       "TotalActions INTEGER, SuccessfulActions INTEGER, SkippedActions INTEGER, ErrorActions INTEGER,"
       "IgnoredActions INTEGER",
       {"CREATE INDEX HistoryByBuild ON PMBuildHistory (BuildID)"}},
      {"PMAdmin", "Property TEXT, IntValue INTEGER", {}},
  };
  return tables;
}

void Execute(TSQLite& database, const Bytes& sql) { TSQLiteQuery(database, sql).Open().Next(); }

std::vector<Bytes> ColumnsOf(TSQLite& database, const Bytes& table) {
  std::vector<Bytes> columns;
  TSQLiteQuery query(database, "SELECT name FROM pragma_table_info(?)");
  for (query.Open(FromUtf8(table)); query.Next();) columns.push_back(ToUtf8(query.GetText(0)));
  return columns;
}

Bytes CommonColumns(TSQLite& database, const Bytes& table, const Bytes& other) {
  Bytes common;
  for (const Bytes& column : ColumnsOf(database, table))
    for (const Bytes& match : ColumnsOf(database, other))
      if (SameText(FromUtf8(column), FromUtf8(match))) common += (common.empty() ? "" : ",") + column;
  return common;
}

// Columns that the present version knows stay; all others go.
void Restructure(TSQLite& database, const TLogTable& table) {
  Execute(database, "CREATE TABLE NewTable (" + table.Columns + ")");
  if (const Bytes common = CommonColumns(database, table.Name, "NewTable"); !common.empty())
    Execute(database, "INSERT INTO NewTable (" + common + ") SELECT " + common + " FROM " + table.Name);
  Execute(database, "DROP TABLE IF EXISTS " + table.Name);
  Execute(database, "ALTER TABLE NewTable RENAME TO " + table.Name);
  for (const Bytes& index : table.Indexes) Execute(database, index);
}

void CreateActionIndex(TSQLite& database) {
  try {
    Execute(database, "CREATE UNIQUE INDEX LogByAction ON PMLog (BuildID, Instance, ActionID)");
  } catch (const ESQLiteError& error) {
    throw ESQLiteError(error.Code(), Concat({u"Could not upgrade table index : \r\n\r\n", error.Message()}));
  }
}

// Before version 7 there was no history: it is told by the rows of the builds.
void MakeHistory(TSQLite& database) {
  database.Run(
      "INSERT INTO PMBuildHistory (BuildID, LogID, StartTime, EndTime, Result, BuildTitle, Deleted) "
      "SELECT BuildID, LogID, StartTime, EndTime, Result, ItemName, 0 FROM PMLog WHERE LogType = 1");
  database.Run(
      "UPDATE PMBuildHistory SET (SuccessfulActions, ErrorActions, SkippedActions, IgnoredActions) = "
      "(SELECT total(Status = 5), total(Status = 6), total(Status = 4), total(Status = 7) "
      "FROM PMLog WHERE BuildID = PMBuildHistory.BuildID AND LogType = 3)");
  database.Run(
      "UPDATE PMBuildHistory SET "
      "TotalActions = SuccessfulActions + ErrorActions + SkippedActions + IgnoredActions");
  database.Run(
      "UPDATE PMBuildHistory SET (ErrorActionID, LastError) = (SELECT ActionID, "
      "'Action Type: ' || ifnull(ActionName, '') || ', Action Name: ' || ifnull(ItemName, '') || "
      "char(13, 10) || 'Error Details:' || ifnull((SELECT group_concat(char(13, 10) || Message, '') "
      "FROM (SELECT Message FROM PMMessages WHERE ParentID = PMLog.LogID ORDER BY MessageID)), '') "
      "FROM PMLog WHERE BuildID = PMBuildHistory.BuildID AND LogType = 3 AND Status = 6 "
      "ORDER BY LogID DESC LIMIT 1) WHERE Result = 0");
}

void Upgrade(TSQLite& database, int64_t version) {
  for (const TLogTable& table : LogTables()) Restructure(database, table);
  // The first versions logged only builds that had ended.
  if (version < 4) database.Run("UPDATE PMLog SET Status = 5 WHERE LogType = 3");
  if (version < 7) MakeHistory(database);
  if (version < 107) database.Run("UPDATE PMLog SET OriginalActionID = ActionID");
  if (version < 108) database.Run("UPDATE PMLog SET HasChildErrors = 0");
  CreateActionIndex(database);
  database.Run("DELETE FROM PMAdmin WHERE Property = 'Version'");
  database.Run("INSERT INTO PMAdmin VALUES ('Version', ?)", CurrentVersion);
}

// The path with "_" for every character of the name that isn't safe.
Text SanitiseName(TextView fileName, const std::function<bool(char16_t c)>& isSafe) {
  const Text extension = Path::Extension(fileName);
  Text name = Path::ChangeExtension(Path::Name(fileName), {});
  std::ranges::replace_if(name, std::not_fn(isSafe), u'_');
  return Concat({Path::Folder(fileName), name, extension});
}

bool IsForeign(char16_t c) { return c > 127; }
bool IsLetterOrDigit(char16_t c) {
  return IsForeign(c) || IsDigit(c) || (LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z');
}

}  // namespace

bool IsPMLogArchiveDB(TextView fileName) {
  const Text extension = Path::Extension(fileName);
  return SameText(extension, cLogExtension) || SameText(extension, u".pml7");
}

Text SanitiseLogFileName(TextView fileName) {
  return SanitiseName(fileName, [](char16_t c) { return IsLetterOrDigit(c) || c == u' ' || c == u'-'; });
}
Text SanitiseLogFileNameOld(TextView fileName) { return SanitiseName(fileName, IsLetterOrDigit); }
Text WithoutForeignLetters(TextView fileName) { return SanitiseName(fileName, std::not_fn(IsForeign)); }

int64_t GetTableVersion(TSQLite& database) {
  if (!database.FindInt("SELECT 1 FROM sqlite_master WHERE name = 'PMAdmin'")) return 0;
  return database.FindInt("SELECT IntValue FROM PMAdmin WHERE Property = 'Version'").value_or(0);
}

void PrepareTables(TSQLite& database, const TDBProgressCallback& onProgress) {
  const int64_t version = GetTableVersion(database);
  if (version == CurrentVersion) return;
  if (version > CurrentVersion)
    throw Exception(Concat({u"The log file is of version ", IntToText(version),
                            u", which only a later version of this program can read"}));
  const bool isReported = version > 0 && onProgress;
  if (isReported) onProgress(u"Upgrading Log File...", 0, false);
  TSQLiteTransaction transaction(database);
  Upgrade(database, version);
  transaction.Commit();
  if (isReported) onProgress(u"Upgrading Log File...", 100, true);
}

}  // namespace Orvane
