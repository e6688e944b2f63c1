#include "PlugIns/DelphiPackage/UnitTests/TestPrograms.h"

#include "Core/Actions/OtherLetters.h"
#include "Core/Utils/Strings/StringQuotes.h"
#include "Core/Utils/Xml/NUnitResults.h"
#include "Runtime/CommandLine.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"
#include "Runtime/Xml.h"

namespace Orvane::Delphi {

// ---- Both ----

void TTestProgramAction::Describe(ClassBuilder<TTestProgramAction>& c) {
  using T = TTestProgramAction;
  c.Base<TPMExecuteAbstractAction>();
  c.Published(u"TestExecutable", &T::FTestExecutable);
  c.Published(u"XMLReportFile", &T::FXMLReportFile);
  c.Published(u"FailIfTestFailures", &T::FFailIfTestFailures).Default();
  c.Published(u"PassedVariableName", &T::FPassedVariableName);
  c.Published(u"FailedVariableName", &T::FFailedVariableName);
  c.Published(u"TestTimeVariable", &T::FTestTimeVariable);
  c.Published(u"TestsRun", &T::GetTestsRun);
  c.Published(u"TestsPassed", &T::GetTestsPassed);
  c.Published(u"TestTimeMS", &T::GetTestTimeMS);
  c.Published(u"TestsNotRun", &T::GetTestsNotRun);
  c.PropertiesOf(&T::FImport);
  c.Published(u"XMLLoggerType", &T::FXMLLoggerType);
  c.Required(u"XMLReportFile", u"Please specify the XML Report File",
             [](const T& t) { return !Trim(t.FXMLReportFile).empty(); });
  c.Help({u"XMLReportFile=The results. A relative name starts from the folder of the TestExecutable"});
}

Text TTestProgramAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [ ", Path::Name(FTestExecutable), u" ]"});
}

TExpanded TTestProgramAction::ExpandProgram() const {
  return ExpandRequired(u"TestExecutable", FTestExecutable).Changed(StripQuotes);
}

bool TTestProgramAction::GetCommandLine(TCommandLine& line) {
  const TExpanded report = ExpandRequired(u"XMLReportFile", FXMLReportFile).Changed(StripQuotes);
  line.AddArgument(report.Changed([&](const Text& path) { return PathArgument(GetReportOption(), path); }));
  const Text folder = Path::Folder(ExpandProgram().Value);  // where the program runs
  FReport = report.Changed([&](const Text& path) { return Path::Absolute(path, folder); });
  return true;
}

Text TTestProgramAction::GetExecutable() {
  const TExpanded program = ExpandProgram();
  if (!FileSystem::FileExists(FindProgramFile(program.Value)))
    Fail(u"File : [", program, u"] - does not exist", ButThereIs(program));
  return FTestExecutable;
}

// The report of an earlier run must never be taken for that of this run.
void TTestProgramAction::BeforeExecute(TCommandLine& line) {
  TPMExecuteAbstractAction::BeforeExecute(line);
  if (FileSystem::FileExists(FReport.Value)) FileSystem::DeleteFile(FReport.Value);
  FStartTime = Now();
}

// ---- The report ----

// False after an error, which is in the log.
bool TTestProgramAction::ReadReport() {
  if (!FileSystem::FileExists(FReport.Value)) return LogError(u"Report File : [", FReport, u"] not found."), false;
  TXmlDocument report;
  if (!report.LoadFile(FReport.Value)) {
    LogError(u"Error loading report file : ", FReport);
    LogError(report.GetParseError().Reason);
    LogError(report.GetParseError().SourceLine);
    return false;
  }
  FTests = TPMUnitTestRun::GetResultsTotal(ReadNUnitResults(report, FStartTime),
                                           ExpandText(GetDescription(), false).Shown());
  FTests.TotalRun = FTests.TotalPassed + FTests.TotalFailed;
  return true;
}

void TTestProgramAction::SetVariables() {
  if (!FPassedVariableName.empty()) SetVariable(FPassedVariableName, FTests.TotalPassed);
  if (!FFailedVariableName.empty()) SetVariable(FFailedVariableName, FTests.TotalFailed);
  if (!FTestTimeVariable.empty()) SetVariable(FTestTimeVariable, GetTestTimeMS());
}

bool TTestProgramAction::InterpretResult(uint32_t exitCode) {
  if (FImport.IsWanted() && FileSystem::FileExists(FReport.Value))
    FImport.Announce(*this, LowerCase(FXMLLoggerType), FReport);
  if (!HasRunAllTests(exitCode)) return LogError(GetExitCodeComplaint(), u" [", UIntToText(exitCode), u"]"), false;
  FTests = {};
  try {
    if (!ReadReport()) return false;
  } catch (const Exception& error) {
    LogError(u"Could not interpret DUnit results: ", error.Message());
    LogError(u"DUnit test results file: ", FReport);
    return false;
  }
  SendUnitTestMetrics(*this, FTests);
  SetVariables();
  const bool fails = FFailIfTestFailures && FTests.TotalFailed > 0;
  if (fails) LogError(u"Fail if Failures is set and ", IntToText(FTests.TotalFailed), u" tests failed");
  return !fails;
}

// ---- Each ----

void TDUnitAction::Describe(ClassBuilder<TDUnitAction>& c) {
  c.Base<TTestProgramAction>().Title(u"DUnit");
  c.Required(u"TestExecutable", u"Please specify a DUnit test executable",
             [](const TDUnitAction& t) { return t.HasExecutable(); });
}

void TTestrelAction::Describe(ClassBuilder<TTestrelAction>& c) {
  c.Base<TTestProgramAction>().Title(u"Testrel");
  c.Required(u"TestExecutable", u"Please specify a Testrel test executable",
             [](const TTestrelAction& t) { return t.HasExecutable(); });
}

// ---- Pages ----

namespace {

void AddTestProgramControls(PageBuilder& p) {
  p.FileEdit(u"TestExecutable", u"Select File", u"Exe Files(*.exe)|*.exe").Caption = u"Test executable :";
  p.FileEdit(u"XMLReportFile", u"Select File", u"Report Files(*.xml)|*.xml").Caption = u"Report file :";
  p.Note(u"The test executable must be built as a console application that uses the XMLTestRunner unit. It is "
         u"given the report file as its first command-line parameter.");
  p.Check(u"FailIfTestFailures", u"Fail action if tests fails");
  p.VariableList(u"PassedVariableName", u"Store passed count in variable :");
  p.VariableList(u"FailedVariableName", u"Store failed count in variable :");
  p.VariableList(u"TestTimeVariable", u"Store test time in variable :");
  p.Note(u"The  options below only apply when Pellmar is being run from Halyard CI").IsEnabled = false;
  const TControl& registers = p.Check(u"HalyardRegisterResults", u"Register Test results with Halyard CI");
  p.EnabledWhile(p.Check(u"HalyardFailIfTestsFail", u"Fail CI Action if tests fail"), registers);
  p.EnabledWhile(p.Check(u"HalyardFailIfTestsError", u"Fail CI Action if tests error"), registers);
  p.EnabledWhile(p.Check(u"HalyardQuiet", u"Quiet"), registers);
  p.EnabledWhile(p.Check(u"HalyardVerbose", u"Verbose"), registers);
  p.EnabledWhile(p.Combo(u"XMLLoggerType", {u"nunit", u"junit"}, u"Logger Type :"), registers);
}

}  // namespace

void DUnitPage(PageBuilder& p) {
  p.Name(u"Unit Test Project");
  AddTestProgramControls(p);
}

void TestrelPage(PageBuilder& p) {
  p.Name(u"Testrel Project");
  AddTestProgramControls(p);
}

}  // namespace Orvane::Delphi
