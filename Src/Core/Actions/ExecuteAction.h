#pragma once

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Actions/MultiExecAction.h"

namespace Orvane {

// The base of actions that run one program. Most say only which, and with which arguments:
//
//   Text TLinkAction::GetExecutable() { return u"ld"; }
//   bool TLinkAction::GetCommandLine(TCommandLine& commandLine) {
//     AddParameters(commandLine, FParameters);
//     commandLine.AddArgument(u"-o", ExpandExpression(FOutput), TQuoted::qtAutoDouble);
//     return true;
//   }
class TPMExecuteAbstractAction : public TPMMultiExecAction, public IStdIOCallback {
public:
  static void Describe(ClassBuilder<TPMExecuteAbstractAction>& c);

  bool Execute() override;
  const Text& LastCommandLine() const { return FLastCommandLine; }  // the arguments of the last run

  virtual bool GetLogProcessParameters() const { return FLogProcessParameters; }
  void SetLogProcessParameters(bool value) { FLogProcessParameters = value; }

  // What the program writes while it runs.
  void OnStdOutData(TPMProcess& process, const Text& text) override;
  void OnStdErrData(TPMProcess& process, const Text& text) override;

protected:
  // ---- In the order of a run. Where one answers false, the action fails; it has said why. ----

  virtual bool BeforeGetCommandLine() { return true; }
  virtual bool GetCommandLine(TCommandLine& /*commandLine*/) { return true; }
  virtual bool AfterGetCommandLine() { return true; }
  virtual Text GetExecutable() = 0;  // a path or a name; its references are expanded
  virtual Text GetStartingDir(const Text& executable);
  virtual void OnExeNotFound(const Text& executable);
  virtual void BeforeExecute(TCommandLine& /*commandLine*/) {}
  virtual Text GetParametersStrToLog(const TCommandLine& commandLine);
  virtual bool LogWithGroups() const { return true; }
  virtual void OnProcessOutput(const TStrings& /*lines*/) {}  // unless the output is live
  virtual bool InterpretResult(uint32_t exitCode) { return exitCode == 0; }
  virtual void OnSuccess(int32_t /*runResult*/) {}
  virtual void OnFailure(int32_t runResult);

  // ---- For those above ----

  // Adds parameters as the user wrote them, their references expanded; the log gets them without passwords.
  void AddParameters(TCommandLine& commandLine, const Text& parameters) const;
  // What the script of that name makes of the result, if there is one.
  bool OnInterpretResultScript(bool result);

  void AddActionScripts() override;
  void InitialiseScriptParams(TBuildScript& script) const override;
  void AfterConstruction() override;

  // Derived classes set these, or publish them.
  bool FWaitForCompletion = true;
  bool FHideWindow = true;
  bool FRedirectOutput = true, FRedirectStdErr = false;
  bool FLiveOutput = true;  // to the log while the program runs; else as a whole at its end
  Text FInputFile;          // which the program reads
  const TEncoding* FOutputEncoding = &TEncoding::Utf8();
  int32_t FProcessID = 0;  // of a program that isn't waited for

private:
  struct TProgram {
    Text Executable, StartingDir, InputFile;
  };
  struct TOutcome {
    bool Success = false;
    int32_t RunResult = 0;
    Text Message;
  };
  bool BuildCommandLine(TCommandLine& commandLine);
  bool AddExtraParameters(TCommandLine& commandLine, TextView propertyName, const Text& parameters);
  bool FindExecutable(TProgram& program);
  bool FindStartingDir(TProgram& program);
  bool FindInputFile(TProgram& program);
  Ref<TPMProcess> PrepareProcess(const TProgram& program, TCommandLine& commandLine);
  bool AddEnvironmentVariables(TPMProcess& process);
  void LogParameters(const TPMProcess& process, const TCommandLine& commandLine);
  bool RunProcess(TPMProcess& process);
  void RunLive(TPMProcess& process, TOutcome& outcome);
  void RunAndCollect(TPMProcess& process, TOutcome& outcome);
  bool InterpretProcessResult(const TPMProcess& process, Text& message);

  Text FExtraCmdLineParamsAtStart, FExtraCmdLineParamsAtEnd;
  bool FLogProcessParameters = true;
  TStrings FEnvironmentVariables;
  Text FLastCommandLine;
};

}  // namespace Orvane
