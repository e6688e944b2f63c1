#pragma once

#include "Core/BuildLog/SQLite.h"

#include <functional>

namespace Orvane {

// A log is one database file. It holds every build that was run with it, in four tables:
//
//   PMLog           a row for each build and each run of a target or an action; ParentID is the row above it
//   PMMessages      what they have said, in order; ParentID is the row in PMLog
//   PMBuildHistory  a row for each build; it stays when the others of that build are deleted
//   PMAdmin         the version of all this
//
// A group of messages lies between two rows of PMMessages that begin with these marks: the first one goes on with
// the digit of a TMessageGroupType, "@" and the name of the group.
inline constexpr TextView cStartGroup = u"@STARTGROUP@", cEndGroup = u"@ENDGROUP";
inline constexpr size_t cGroupNameAt = cStartGroup.size() + 2;

enum class TLogType { Build = 1, Target = 2, Action = 3 };

inline constexpr TextView cLogExtension = u".pml8";
bool IsPMLogArchiveDB(TextView fileName);  // by its extension
// The path with "_" for every character of the name but letters, digits, blanks and "-".
Text SanitiseLogFileName(TextView fileName);
// Older versions took neither blanks and "-", nor letters beyond A to Z.
Text SanitiseLogFileNameOld(TextView fileName);
Text WithoutForeignLetters(TextView fileName);

// Reports long work: what is done, how much of it in percent, and whether that was all. It may be empty.
using TDBProgressCallback = std::function<void(TextView message, int percent, bool isDone)>;

// Makes the tables in a new file, and brings those of an older version up to date. Raises for a later version.
void PrepareTables(TSQLite& database, const TDBProgressCallback& onProgress);
int64_t GetTableVersion(TSQLite& database);  // 0 for a new file

}  // namespace Orvane
