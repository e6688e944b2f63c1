#pragma once

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/Actions/MultiExecAction.h"

#include <deque>

namespace Orvane {

// The base of actions that run one program. Most say only which, and with which arguments:
//
//   Text TLinkAction::GetExecutable() { return u"ld"; }
//   bool TLinkAction::GetCommandLine(TCommandLine& line) {
//     line.AddSwitches({{u"-s", FStripSymbols}, {u"--verbose", FVerbose}});
//     line.AddOption(u"-o", u"Output File", FOutput, {.IsRequired = true});
//     line.AddParameters(u"Objects", FObjects);
//     return true;
//   }
class TPMExecuteAbstractAction : public TPMMultiExecAction {
public:
  static void Describe(ClassBuilder<TPMExecuteAbstractAction>& c);

  bool Execute() override;
  void TellMistakes(const TTellMistake& tell) const override;
  const Text& LastCommandLine() const { return FLastCommandLine; }  // the arguments of the last run

  virtual bool GetLogProcessParameters() const { return FLogProcessParameters; }
  void SetLogProcessParameters(bool value) { FLogProcessParameters = value; }

protected:
  // ---- In the order of a run. What goes wrong is told by Fail, or was told already where one answers false. ----

  virtual bool BeforeGetCommandLine() { return true; }
  virtual bool GetCommandLine(TCommandLine& /*commandLine*/) { return true; }
  virtual void AddLastParameters(TCommandLine& commandLine, const Text& parameters);  // the user's, behind ours
  virtual bool AfterGetCommandLine() { return true; }
  virtual Text GetExecutable() = 0;  // a path or a name; its references are expanded
  virtual TExpanded GetStartingDir(const TExpanded& executable);
  virtual void OnExeNotFound(const TExpanded& executable);
  virtual void BeforeExecute(TCommandLine& /*commandLine*/) {}
  virtual Text GetParametersStrToLog(const TCommandLine& commandLine);
  virtual bool LogWithGroups() const { return true; }
  virtual void OnOutputLine(const Text& line, bool isError);  // here it goes to the log, at once or as a whole
  virtual bool InterpretResult(uint32_t exitCode) { return exitCode == 0; }
  virtual void OnSuccess(int32_t /*runResult*/) {}
  virtual void OnFailure(int32_t runResult);
  virtual void AfterRun() {}  // however it went, and also if nothing ran: for temporary files

  // ---- For those above ----

  // The verdict of the script of that name, if there is one. An `InterpretResult` that needs the verdict may
  // call this: the script runs only once.
  bool OnInterpretResultScript(bool result);
  // That of the line "Name=Value"; empty for other lines, which set nothing.
  Text GetPropertyName(const TStrings& properties, int32_t index);

  void AfterConstruction() override;

  // Derived classes set these, or publish them.
  bool FWaitForCompletion = true;
  bool FHideWindow = true;
  bool FRedirectOutput = true, FRedirectStdErr = true;
  bool FLiveOutput = true;  // to the log while the program runs; else as a whole at its end
  Text FInputFile;          // which the program reads
  const TEncoding* FOutputEncoding = &TEncoding::Utf8();
  int32_t FProcessID = 0;  // of a program that isn't waited for

  // A setting that a variable has left empty counts as one that isn't there.
  void AdviseIfEmpty(TextView setting, TextView written, const TExpanded& value) {
    if (value.empty() && !Trim(written).empty()) Advise(setting, u" is empty: ", written);
  }

private:
  struct TProgram {
    TExpanded Executable, StartingDir, InputFile;
  };
  struct TOutcome {
    bool Success = false;
    int32_t RunResult = 0;
    Text Message;
  };
  void BuildCommandLine(TCommandLine& commandLine);
  TProgram FindProgram();
  TExpanded FindStartingDir(const TExpanded& executable);
  TExpanded FindInputFile();
  Ref<TPMProcess> PrepareProcess(const TProgram& program, TCommandLine& commandLine);
  void AddEnvironmentVariables(TPMProcess& process);
  void LogParameters(const TProgram& program, const TPMProcess& process, const TCommandLine& commandLine);
  bool RunProcess(TPMProcess& process, const TProgram& program);
  void RunToItsEnd(TPMProcess& process, const TProgram& program, TOutcome& outcome);
  void CollectOutput(TextView line);
  void LogCollectedOutput();
  bool InterpretProcessResult(const TPMProcess& process, Text& message);

  Text FExtraCmdLineParamsAtStart, FExtraCmdLineParamsAtEnd;
  bool FLogProcessParameters = true;
  TStrings FEnvironmentVariables;
  Text FLastCommandLine;
  bool FHasAskedScript = false;
  std::deque<Bytes> FCollectedOutput;  // in UTF-8, which takes half the memory
};

}  // namespace Orvane
