#include <algorithm>

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/CustomActions/ActionContexts.h"
#include "Core/CustomActions/EnvironmentBlock.h"
#include "Core/CustomActions/ScriptBasedAction.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

// How an action runs a program whose scripts say which, with what, and what its result means.
namespace Orvane {

bool TPMScriptBasedAction::RunProgram(TCustomActionContext& context) {
  SetCanTerminate(true);
  TProgram program = FindProgram(context);
  auto process = PrepareProcess(program, context);
  return TryOrFail(u"Error executing program : ", [&] { return Run(*process, program, context); });
}

TPMScriptBasedAction::TProgram TPMScriptBasedAction::FindProgram(TCustomActionContext& context) {
  TProgram program;
  const TOutcome path = RunEvent(u"GetExecutablePath", context);
  if (!path.HasRun) Fail(u"GetExecutablePath failed.");
  if (path.GetText().empty()) Fail(u"No path to the executable has been provided.");
  const TOutcome folder = RunEvent(u"GetStartDir", context);
  if (!folder.HasRun) Fail(u"GetStartDir script failed.");

  program.Environment = Make<TCustomEnvironmentBlock>();
  const bool hasEnvironment =
      RunEvent(u"GetEnvironmentBlock", context, {{u"EnvironmentBlock", program.Environment}}).HasRun;
  if (!hasEnvironment) Fail(u"GetEnvironmentVars script failed.");
  program.CommandLine = Make<TCommandLine>(*this);
  if (!RunEvent(u"GetCommandLine", context, {{u"CommandLine", program.CommandLine}})) Fail();

  const TExpanded executable = Expand(u"Executable Path", path.GetText());
  program.Executable = FindProgramFile(executable.Value);
  // The system looks for a mere name itself.
  const bool isPath = std::ranges::any_of(program.Executable, Path::IsSeparator);
  if (isPath && !FileSystem::FileExists(program.Executable))
    Fail(u"File not found at the provided executable path (", executable, u")");
  program.StartDir = folder.GetText().empty() ? Path::Folder(program.Executable) : folder.GetText();
  return program;
}

Ref<TPMProcess> TPMScriptBasedAction::PrepareProcess(TProgram& program, TCustomActionContext& context) {
  auto process = NewActionProcess();
  TEventValues values{{u"CommandLine", program.CommandLine},
                      {u"RedirectStdOut", process->GetRedirectStdOut()},
                      {u"RedirectStdErr", process->GetRedirectStdErr()},
                      {u"LiveCapture", false},
                      {u"HideWindow", process->GetHideWindow()},
                      {u"WaitForCompletion", process->GetWaitForCompletion()}};
  if (!RunEvent(u"BeforeExecute", context, values)) Fail();
  const bool waits = values[u"WaitForCompletion"].ToBool();
  process->SetWaitForCompletion(waits);
  process->SetRedirectStdOut(waits && values[u"RedirectStdOut"].ToBool());
  process->SetRedirectStdErr(waits && values[u"RedirectStdErr"].ToBool());
  process->SetHideWindow(values[u"HideWindow"].ToBool());
  program.IsLiveCapture = values[u"LiveCapture"].ToBool();

  process->SetExecutable(program.Executable);
  process->SetParams(program.CommandLine->GetAsString());
  process->SetStartDir(program.StartDir);
  if (GetActionDef()->CodePage != 1) process->SetEncoding(TEncoding::OfCodePage(GetActionDef()->CodePage));
  if (program.Environment->GetIsAltered()) process->SetEnvironment(program.Environment->GetEntries());
  process->SetTerminateEvent(GetTerminateSignal());
  return process;
}

bool TPMScriptBasedAction::Run(TPMProcess& process, const TProgram& program, TCustomActionContext& context) {
  const int32_t exitCode = RunToItsEnd(process, program.IsLiveCapture, context);
  Text message;
  CheckProcessCleanExit(process, message);  // which remembers that it was late
  if (GetTimedOut()) LogError(u"Execution timed out.");
  if (IsTerminated()) Fail(u"Terminated");
  const auto isFine = RunEvent(u"OnInterpretResult", context, {{u"iRes", exitCode}});
  return bool(RunEvent(isFine ? u"OnSuccess" : u"OnFailure", context, {{u"iRes", exitCode}}));
}

int32_t TPMScriptBasedAction::RunToItsEnd(TPMProcess& process, bool isLiveCapture,
                                          TCustomActionContext& context) {
  Text output;
  const int32_t exitCode = process.Execute([&](const Text& line, bool isError) {
    if (isLiveCapture)
      RunOptionalEvent(isError ? u"OnStdErr" : u"OnStdOut", context, {{u"Data", line}});
    else
      output.append(line).append(CrLf);
  });
  if (!process.GetWaitForCompletion()) return 0;  // it has been started, and nobody knows more
  if (!isLiveCapture) RunEvent(u"OnStdOut", context, {{u"Data", output}});
  return exitCode;
}

}  // namespace Orvane
