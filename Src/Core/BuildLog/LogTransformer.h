#pragma once

#include "Core/BuildLog/LogExport.h"
#include "Core/BuildLog/SQLite.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

class ExportIOException : public Exception { using Exception::Exception; };

// Writes the log of a build as an HTML page: in one of our own styles, or as a style sheet of the user says.
void ExportLogAsHTML(TSQLite& database, TPMLogExport what);

// A text that our own pages share with those of our style sheets, by the name of its template.
Text TextOfStylesheet(TextView part);

}  // namespace Orvane
