#include "Core/Actions/ExecuteAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane {
namespace {

// Run results for programs that have none of their own.
constexpr int32_t NotPrepared = -998, NotRun = -999;

TStatusTag TagOf(bool success) { return success ? TStatusTag::Information : TStatusTag::Error; }

}  // namespace

void TPMExecuteAbstractAction::Describe(ClassBuilder<TPMExecuteAbstractAction>& c) {
  using T = TPMExecuteAbstractAction;
  c.Base<TPMMultiExecAction>();
  c.Published(u"ExtraCmdLineParamsAtStart", &T::FExtraCmdLineParamsAtStart);
  c.Published(u"ExtraCmdLineParamsAtEnd", &T::FExtraCmdLineParamsAtEnd);
  c.Published(u"LogProcessParameters", &T::GetLogProcessParameters, &T::SetLogProcessParameters).Default();
  c.Published(u"EnvironmentVariables", &T::FEnvironmentVariables);

  c.Captions({u"[MSBuild]", u"BuildFile=Build File", u"Properties=Properties", u"LogLevel=Log Level",
              u"OutputToLog=Output To Log", u"Targets=Targets", u"NoLogo=No Logo",
              u"StructuredLogging=Structured Logging", u"MaxCPUCount=Max CPU Count",
              u"DesignTimeShowAllTargets=Design Time Show All Targets",
              u"DesignTimeShowAllProperties=Design Time Show All Properties",
              u"DisableNodeReuse=Disable Node Reuse", u"MSBuildVersion=MSBuild Version",
              u"WorkingDirectory=Working Directory"});
  c.Help(
      {u"ExtraCmdLineParamsAtStart=Allows you to specify additional command line parameters - they are added "
       u"before any other command line parameters that are added by the action",
       u"ExtraCmdLineParamsAtEnd=Allows you to specify additional command line parameters - they are added "
       u"after all the other command line parameters that are added by the action",
       u"LogProcessParameters=Allows you to disable logging the process parameters in the action output."});
}

void TPMExecuteAbstractAction::AfterConstruction() {
  TPMMultiExecAction::AfterConstruction();
  SetCanTerminate(true);
}

bool TPMExecuteAbstractAction::Execute() {
  TPMMultiExecAction::Execute();
  FProcessID = 0;

  auto commandLine = Make<TCommandLine>();
  TProgram program;
  if (!BuildCommandLine(*commandLine) || !FindExecutable(program) || !FindInputFile(program)) return false;
  auto process = PrepareProcess(program, *commandLine);
  if (!process) return false;

  std::optional<TMessageGroup> group;
  if (LogWithGroups()) group.emplace(*this, u"Executing external process: " + program.Executable);
  if (GetLogProcessParameters()) LogParameters(*process, *commandLine);
  bool result = RunProcess(*process);
  if (group) group->CloseWith(TagOf(result));
  return result;
}

// ---- The command line ----

bool TPMExecuteAbstractAction::BuildCommandLine(TCommandLine& commandLine) {
  if (!BeforeGetCommandLine()) return false;
  if (!AddExtraParameters(commandLine, u"ExtraCmdLineParamsAtStart", FExtraCmdLineParamsAtStart))
    return false;
  try {
    if (!GetCommandLine(commandLine)) return false;
  } catch (const EInvalidExpressionException& error) {
    LogError(u"Failed to get command line : " + error.Message());
    return false;
  }
  return AddExtraParameters(commandLine, u"ExtraCmdLineParamsAtEnd", FExtraCmdLineParamsAtEnd) &&
         AfterGetCommandLine();
}

bool TPMExecuteAbstractAction::AddExtraParameters(TCommandLine& commandLine, TextView propertyName,
                                                  const Text& parameters) {
  Text expanded;
  if (!TryExpandExpression(propertyName, parameters, expanded, false)) return false;
  if (!expanded.empty())
    commandLine.AddArgument(expanded, {}, TQuoted::qtNone)->SetNameToLog(SafeExpandExpression(parameters));
  return true;
}

void TPMExecuteAbstractAction::AddParameters(TCommandLine& commandLine, const Text& parameters) const {
  commandLine.AddArgument(Text(Trim(ExpandExpression(parameters))), {}, TQuoted::qtNone)
      ->SetNameToLog(Text(Trim(SafeExpandExpression(parameters))));
}

Text TPMExecuteAbstractAction::GetParametersStrToLog(const TCommandLine& commandLine) {
  return commandLine.GetAsLogString();
}

// ---- The program and its files ----

bool TPMExecuteAbstractAction::FindExecutable(TProgram& program) {
  try {
    program.Executable = ExpandExpression(GetExecutable());
  } catch (const EInvalidExpressionException& error) {
    LogError(u"Failed to get executable : " + error.Message());
    return false;
  }
  if (program.Executable.empty()) {
    LogError(u"Target executable not specified.");
    return false;
  }
  if (!FindStartingDir(program)) return false;

  Text& executable = program.Executable;
  Text absolute = TPathUtils::ExpandRelativePath(executable, program.StartingDir);
  bool isThere = FileSystem::FileExists(absolute);
  if (isThere) executable = absolute;
  // A mere name is looked for where the system has its programs.
  if (isThere || std::ranges::none_of(executable, Path::IsSeparator)) return true;
  OnExeNotFound(executable);
  return false;
}

bool TPMExecuteAbstractAction::FindStartingDir(TProgram& program) {
  try {
    program.StartingDir = Trim(GetStartingDir(program.Executable));
  } catch (const std::exception& error) {
    LogError(u"Failed to get starting directory : " + FromUtf8(error.what()));
    OnFailure(NotPrepared);
    return false;
  }
  if (program.StartingDir.empty() || FileSystem::DirectoryExists(program.StartingDir)) return true;
  LogError(u"Error: The specified starting directory does not exist.");
  return false;
}

Text TPMExecuteAbstractAction::GetStartingDir(const Text& executable) { return Path::Folder(executable); }

void TPMExecuteAbstractAction::OnExeNotFound(const Text& executable) {
  LogError(Concat({u"Exe : ", executable, u" - does not exist!"}));
}

bool TPMExecuteAbstractAction::FindInputFile(TProgram& program) {
  if (!TryExpandExpression(u"InputFile", FInputFile, program.InputFile, false)) return false;
  if (program.InputFile.empty() || FileSystem::FileExists(program.InputFile)) return true;
  LogError(u"Input file doesn't exist: " + program.InputFile);
  return false;
}

// ---- The run ----

Ref<TPMProcess> TPMExecuteAbstractAction::PrepareProcess(const TProgram& program,
                                                       TCommandLine& commandLine) {
  try {
    auto process = NewActionProcess();
    if (!AddEnvironmentVariables(*process)) return nullptr;
    BeforeExecute(commandLine);
    process->SetExecutable(program.Executable);
    process->SetStartDir(program.StartingDir);
    process->SetInputFile(program.InputFile);
    process->SetParams(commandLine.GetAsString());
    process->SetTerminateEvent(GetTerminateSignal());
    process->SetWaitForCompletion(FWaitForCompletion);
    process->SetHideWindow(FHideWindow);
    process->SetRedirectStdErr(FRedirectStdErr);
    process->SetEncoding(*FOutputEncoding);
    FLastCommandLine = process->GetParams();
    return process;
  } catch (const Exception& error) {
    LogError(error.Message());
    OnFailure(NotPrepared);
    return nullptr;
  }
}

bool TPMExecuteAbstractAction::AddEnvironmentVariables(TPMProcess& process) {
  try {
    for (auto& [line, object] : FEnvironmentVariables) {
      Text variable = ExpandExpression(line);
      if (variable.find(u'=') != Text::npos) process.GetEnvironmentVariables().Add(variable);
    }
    return true;
  } catch (const EInvalidExpressionException& error) {
    LogError(u"Error expanding environment variables : " + error.Message());
    return false;
  }
}

void TPMExecuteAbstractAction::LogParameters(const TPMProcess& process,
                                             const TCommandLine& commandLine) {
  if (!process.GetStartDir().empty()) LogInfo(u"Starting Directory: " + process.GetStartDir());
  if (Text parameters = GetParametersStrToLog(commandLine); !parameters.empty())
    LogInfo(u"Parameters: " + parameters);
  if (GetImpersonateUser()) LogInfo(u"Impersonating User: " + process.GetImpersonateUserName());
}

bool TPMExecuteAbstractAction::RunProcess(TPMProcess& process) {
  TOutcome outcome;
  try {
    if (FRedirectOutput && !FLiveOutput) RunAndCollect(process, outcome);
    else RunLive(process, outcome);
    if (outcome.Success) OnSuccess(outcome.RunResult);
    else OnFailure(outcome.RunResult);
  } catch (const Exception& error) {
    outcome.Success = false;
    LogError(error.Message());
    OnFailure(NotRun);
  }
  if (!outcome.Message.empty()) LogError(outcome.Message);
  return outcome.Success;
}

void TPMExecuteAbstractAction::RunLive(TPMProcess& process, TOutcome& outcome) {
  std::optional<TMessageGroup> output;
  if (FRedirectOutput) {
    process.SetCallBack(this);
    if (LogWithGroups())
      output.emplace(*this, u"Output from " + process.GetExecutable(), TMessageGroupType::gtConsole);
    if (output) output->CloseWith(TStatusTag::Error);  // also when it can't be started
  }
  outcome.RunResult = process.Execute();
  if (!FWaitForCompletion) FProcessID = process.GetProcessID();
  outcome.Success = InterpretProcessResult(process, outcome.Message);
  if (output) output->CloseWith(TagOf(outcome.Success));
}

void TPMExecuteAbstractAction::RunAndCollect(TPMProcess& process, TOutcome& outcome) {
  TStrings lines;
  outcome.RunResult = process.Execute(lines);
  if (!FWaitForCompletion) FProcessID = process.GetProcessID();
  OnProcessOutput(lines);
  outcome.Success = InterpretProcessResult(process, outcome.Message);

  std::optional<TMessageGroup> output;
  if (LogWithGroups())
    output.emplace(*this, u"Output from " + process.GetExecutable(), TMessageGroupType::gtConsole);
  LogInfo(lines.GetText());
  if (output) output->CloseWith(TagOf(outcome.Success));
}

void TPMExecuteAbstractAction::OnStdOutData(TPMProcess&, const Text& text) { LogInfo(text); }
void TPMExecuteAbstractAction::OnStdErrData(TPMProcess&, const Text& text) { LogError(text); }

// ---- The result ----

bool TPMExecuteAbstractAction::InterpretProcessResult(const TPMProcess& process, Text& message) {
  bool isClean = !FWaitForCompletion || CheckProcessCleanExit(process, message);
  return OnInterpretResultScript(isClean && InterpretResult(uint32_t(process.GetLastReturn())));
}

void TPMExecuteAbstractAction::OnFailure(int32_t runResult) {
  if (runResult == TPMProcess::Terminated) return;
  LogError(Concat({u"Action Failed\r\n", GetExecutable(), u" returned : ", IntToText(runResult)}));
}

void TPMExecuteAbstractAction::AddActionScripts() {
  for (TextView name : {u"Condition", u"BeforeAction", u"OnInterpretResult"}) AddScript(name);
  TPMMultiExecAction::AddActionScripts();  // those that are still missing
}

void TPMExecuteAbstractAction::InitialiseScriptParams(TBuildScript& script) const {
  TPMMultiExecAction::InitialiseScriptParams(script);
  if (!SameText(script.GetName(), u"OnInterpretResult")) return;
  script.GetParams().AddParam(u"Action", TScriptParamType::ptConst);
  script.GetParams().AddParam(u"ActionResult", TScriptParamType::ptVar, u"Boolean");
}

bool TPMExecuteAbstractAction::OnInterpretResultScript(bool result) {
  auto script = GetFilledScript(u"OnInterpretResult");
  if (!script) return result;
  TScriptCall call(*script, *this);
  call[u"ActionResult"] = result;
  Text error;
  try {
    if (Variant ignored; ExecuteScript(script->GetName(), ignored)) return call[u"ActionResult"].ToBool();
  } catch (const std::exception& raised) {
    error = FromUtf8(raised.what());
  }
  const Text line(54, u'-');
  LogInfo(line);
  LogError(u"Error in OnInterpretResult : " + error);
  LogInfo(result ? u"This Action did execute successfully however an error occurred in the OnInterpretResult "
                   u"script."
                 : u"This Action did execute but failed, and an error occurred in the OnInterpretResult "
                   u"Script.");
  LogInfo(line);
  return false;
}

}  // namespace Orvane
