#include "Core/Utils/HostHooks.h"

#include "Core/Utils/SecretsInSight.h"
#include "Runtime/Exceptions.h"

#include <atomic>
#include <cstdio>

namespace Orvane {
namespace {

std::atomic<bool> RunsInDesigner{false}, RunsOnConsole{false};
std::atomic<TPMErrorHandlingProc> ErrorReporting{nullptr};
std::atomic<TPMGetStackTraceProc> StackTracing{nullptr};
TProjectWarningProc ProjectWarningProc;

Text& VersionOfHost() {
  static auto& version = *new Text(u"1.0.0.0");
  return version;
}

}  // namespace

void SetIsIDE() { RunsInDesigner = true; }
bool IsIDE() { return RunsInDesigner; }

void SetIsConsole() { RunsOnConsole = true; }
bool IsConsole() { return RunsOnConsole; }

void SetHostVersion(const Text& version) { VersionOfHost() = version; }
Text HostVersion() { return VersionOfHost(); }

void AssignGlobalErrorReportingProcedure(TPMErrorHandlingProc proc) { ErrorReporting = proc; }

void RemoveGlobalErrorReportingProcedure(TPMErrorHandlingProc proc) {
  ErrorReporting.compare_exchange_strong(proc, nullptr);
}

void ReportGlobalError(const Text& message) {
  TPMErrorHandlingProc report = ErrorReporting;
  if (!report) throw Exception(Concat({u"Unable to report global error : ", message}));
  report(TSecretsInSight::Hide(message));
}

void AssignProjectWarningProc(TProjectWarningProc proc) { ProjectWarningProc = std::move(proc); }

void ReportProjectWarning(const Text& warning) {
  if (ProjectWarningProc) ProjectWarningProc(warning);
  else std::puts(ToUtf8(warning).c_str());
}

void AssignStackTraceProc(TPMGetStackTraceProc proc) { StackTracing = proc; }

Text GetStackTrace(bool hideUglyItems, bool showRelativeAddrs, bool showRelativeLines) {
  TPMGetStackTraceProc trace = StackTracing;
  return trace ? trace(hideUglyItems, showRelativeAddrs, showRelativeLines) : Text();
}

}  // namespace Orvane
