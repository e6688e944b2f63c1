#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Actions/UnitTestReport.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Delphi {

// The base of actions that run a program full of unit tests. It writes a report, in the layout of NUnit 2,
// which says how each test went.
class TTestProgramAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TTestProgramAction>& c);
  Text GetFormattedDescription() const override;

protected:
  virtual TextView GetReportOption() const { return {}; }  // what stands before the name of the report
  virtual bool HasRunAllTests(uint32_t exitCode) const = 0;
  virtual TextView GetExitCodeComplaint() const = 0;  // the code follows, in brackets

  bool HasExecutable() const { return !Trim(FTestExecutable).empty(); }
  bool GetCommandLine(TCommandLine& line) override;
  Text GetExecutable() override;
  void BeforeExecute(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;

private:
  TExpanded ExpandProgram() const;
  bool ReadReport();
  void SetVariables();
  int32_t GetTestsRun() const { return FTests.TotalRun; }
  int32_t GetTestsPassed() const { return FTests.TotalPassed; }
  int32_t GetTestTimeMS() const { return int32_t(int64_t(FTests.TotalDuration)); }
  int32_t GetTestsNotRun() const { return FTests.TotalNotRun; }

  Text FTestExecutable, FXMLReportFile;
  bool FFailIfTestFailures = true;
  TVariableName FPassedVariableName, FFailedVariableName, FTestTimeVariable;
  THalyardTestImport FImport;
  Text FXMLLoggerType = u"nunit";

  TExpanded FReport;  // while it runs
  TDateTime FStartTime;
  TPMUnitTestRun FTests;  // of the latest run that ended well
};

class TDUnitAction : public TTestProgramAction {
public:
  static void Describe(ClassBuilder<TDUnitAction>& c);

protected:
  bool HasRunAllTests(uint32_t exitCode) const override { return exitCode == 0; }
  TextView GetExitCodeComplaint() const override { return u"Test executable returned non Zero"; }
};
void DUnitPage(PageBuilder& p);

class TTestrelAction : public TTestProgramAction {
public:
  static void Describe(ClassBuilder<TTestrelAction>& c);

protected:
  TextView GetReportOption() const override { return u"--xml:"; }
  bool HasRunAllTests(uint32_t exitCode) const override { return exitCode <= 1; }  // 1: some have failed
  TextView GetExitCodeComplaint() const override { return u"Test executable returned exit code"; }
};
void TestrelPage(PageBuilder& p);

}  // namespace Orvane::Delphi
