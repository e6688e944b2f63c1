#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/BuildLog/SQLite.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

class ExportIOException : public Exception { using Exception::Exception; };

// Makes an HTML page of a log that was written as XML. A style sheet says how it looks; it gets the options as
// parameters.
void TransformXMLLog(const Text& xmlFile, const TPMLogExport& what);

// The same for a log that is still in its database.
void ExportLogAsHTML(TSQLite& database, const TPMLogExport& what);

}  // namespace Orvane
