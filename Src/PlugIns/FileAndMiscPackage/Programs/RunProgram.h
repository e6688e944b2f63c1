#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

enum class TPMRunReturnCodeComparator {
  rcLessThan, rcLessThanEqualTo, rcEqualTo, rcNotEqual, rcGreaterThanEqualTo, rcGreaterThan
};
inline void Describe(EnumBuilder<TPMRunReturnCodeComparator>& e) {
  e.Members(u"rcLessThan rcLessThanEqualTo rcEqualTo rcNotEqual rcGreaterThanEqualTo rcGreaterThan");
}

// What a program and a command of the shell have in common when they are run.
class TCustomRunProgramAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TCustomRunProgramAction>& c);

  const Text& GetParams() const { return FParams; }
  void SetParams(const Text& value) { FParams = value; }

protected:
  virtual void AddCommand(TCommandLine& commandLine) = 0;
  TExpanded ExpandStartInDir() const { return Expand(u"Start In Directory", FStartInDir); }
  TExpanded ExpandCommand(TextView setting, const Text& value, bool isForShell = false) const;
  void AdviseOnPaths(const std::vector<Text>& arguments);

  void AfterConstruction() override;
  bool GetCommandLine(TCommandLine& commandLine) override;
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void BeforeExecute(TCommandLine& commandLine) override;
  void OnOutputLine(const Text& line, bool isError) override;
  bool InterpretResult(uint32_t exitCode) override;
  void AfterRun() override;
  void OnFailure(int32_t) override {}  // the return code was told already

private:
  uint32_t GetSuccessRC() const { return FReturnCodeToCheck; }
  void SetSuccessRC(uint32_t value);
  bool IsExpected(uint32_t exitCode) const;

  static constexpr uint32_t NoReturnCode = INT32_MAX;
  static constexpr int32_t DefaultCodePage = 1;

  Text FParams, FStartInDir;
  int32_t FOutputCodePage = DefaultCodePage;
  bool FEnableReturnCodeCheck = true;
  uint32_t FReturnCodeToCheck = 0;
  TPMRunReturnCodeComparator FReturnCodeComparator = TPMRunReturnCodeComparator::rcEqualTo;
  uint32_t FReturnCode = 0;
  bool FHasUnreadableOutput = false;
};

class TRunProgramAction : public TCustomRunProgramAction {
public:
  static void Describe(ClassBuilder<TRunProgramAction>& c);
  void TellMistakes(const TTellMistake& tell) const override;

protected:
  Text GetExecutable() override { return FProgramName; }
  void AddCommand(TCommandLine& commandLine) override;

private:
  Text FProgramName;
};

// Here the shell is wanted: it gets the whole command, with its pipes, redirections and conditions.
class TRunDosCMDAction : public TCustomRunProgramAction {
public:
  static void Describe(ClassBuilder<TRunDosCMDAction>& c);

protected:
  Text GetExecutable() override { return u"%DOSCMD%"; }
  void AddCommand(TCommandLine& commandLine) override;
  void AddLastParameters(TCommandLine& commandLine, const Text& parameters) override;

private:
  TExpanded GetCommand() const;
  Text FindBatchFile(const Text& path) const;
  bool IsOutputUsed() const;
  void CheckCommand(const TExpanded& command);
  void AdviseOnBatchFile(TextView what);
  void CheckScript(const Text& program);
};

void RunProgramPage(PageBuilder& p);
void RunDosCommandPage(PageBuilder& p);
void RunDosCommandReadMePage(PageBuilder& p);
void RegisterRunProgramEditors();

}  // namespace Orvane::Files
