#pragma once

#include "Core/BuildLog/LogFormats.h"
#include "Core/BuildLog/SQLite.h"

namespace Orvane {

using TLogFormatMaker = std::unique_ptr<TLogFormat>(const TPMLogExport& what, TBufferedTextFileBuilder& file);

// Writes the log of a build: row by row, however long it is.
void ExportLogFile(TSQLite& database, const TPMLogExport& what,
                   TLogFormatMaker* createFormat = CreateLogFormat);

}  // namespace Orvane
