#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

// What a host tells the engine about itself, once at its start.

void SetIsIDE();  // this process is the interactive designer, for good
bool IsIDE();

void SetIsConsole();  // a command-line host: it shows no progress, and its main thread only waits
bool IsConsole();

void SetHostVersion(const Text& version);  // four numbers: "10.2.0.15"
Text HostVersion();                        // the engine's own when the host has set none

// Unexpected errors go to the host's own reporting. Without one, reporting raises.
using TPMErrorHandlingProc = void (*)(const Text& errorMessage);
void AssignGlobalErrorReportingProcedure(TPMErrorHandlingProc proc);
void RemoveGlobalErrorReportingProcedure(TPMErrorHandlingProc proc);  // only if it is the one assigned
void ReportGlobalError(const Text& message);

// Told of what project files say in vain, such as a property that a class doesn't have: "words.pmp8, line 12:
// action.run.command has no property comand", and of values in the files of options that can't be read. Without
// a host that listens, it goes to the standard output.
using TProjectWarningProc = std::function<void(const Text& warning)>;
void AssignProjectWarningProc(TProjectWarningProc proc);
void ReportProjectWarning(const Text& warning);

// The calls that led to the current exception, as far as the host can tell them.
using TPMGetStackTraceProc = Text (*)(bool hideUglyItems, bool showRelativeAddrs, bool showRelativeLines);
void AssignStackTraceProc(TPMGetStackTraceProc proc);  // null takes it back
Text GetStackTrace(bool hideUglyItems = false, bool showRelativeAddrs = false,
                   bool showRelativeLines = false);

}  // namespace Orvane
