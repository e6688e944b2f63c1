#pragma once

#include "Runtime/Text.h"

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

// The calls that led to the current exception, as far as the host can tell them.
using TPMGetStackTraceProc = Text (*)(bool hideUglyItems, bool showRelativeAddrs, bool showRelativeLines);
void AssignStackTraceProc(TPMGetStackTraceProc proc);  // null takes it back
Text GetStackTrace(bool hideUglyItems = false, bool showRelativeAddrs = false,
                   bool showRelativeLines = false);

}  // namespace Orvane
