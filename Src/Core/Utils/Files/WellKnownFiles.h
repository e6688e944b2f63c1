#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Where settings are; nothing is made here.
Text GetProductIniFileName();      // of the machine
Text GetProductUserIniFileName();  // of the user, as the next two
Text GetPMUserVariablesIniFileName();
Text GetUserPersistentVarFile();

// Whether this user may save the machine's settings, be it for the first time. The first answer holds for the
// life of the process.
bool IsPellmarINIWritable();

// Where new projects go: the folder is made when it is missing. Empty when that can't be done.
Text GetDefaultProjectDir();

// Unexpected errors, the newest first, in a file for the user's eyes alone. Writing one never raises.
Text GetBugReportFileName();
void WriteBugReportFile(TextView text);

}  // namespace Orvane
