#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/BuildLog/SQLite.h"

namespace Orvane {

// Writes the log of a build as XML or text: row by row, however long it is.
void ExportLogFile(TSQLite& database, const TPMLogExport& what);

}  // namespace Orvane
