#pragma once

#include "Core/Actions/ExecuteAction.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/PascalAnalyzer/Compilers.h"

// The tool Pascal Analyzer examines source code and writes reports about it.
namespace Orvane::Delphi {

struct TPALOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPALOptions>& c);
  Text PALPath;  // the folder of the tool
  bool PALDebugLogging = true, Quiet = false;
  int32_t PALVersion = 9;
  TPALCompilerVersion DefaultCompiler = TPALCompilerVersion::CD11W32;
};
void RegisterPALOptions();
void PALOptionsPage(PageBuilder& p);

enum class TPALParseOption { poAll, poMain, poUsed };
inline void Describe(EnumBuilder<TPALParseOption>& e) { e.Members(u"poAll poMain poUsed"); }
enum class TPALReportFormat { Default, Text, HTML, XML };
inline void Describe(EnumBuilder<TPALReportFormat>& e) { e.Members(u"Default Text HTML XML"); }

class TPMPALAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TPMPALAction>& c);
  Text GetCopyRight() const override;

protected:
  void AfterConstruction() override;
  bool BeforeGetCommandLine() override;
  bool GetCommandLine(TCommandLine& line) override;
  Text GetExecutable() override { return GetToolPath(); }
  TExpanded GetStartingDir(const TExpanded& executable) override;
  void OnExeNotFound(const TExpanded& executable) override;
  void BeforeExecute(TCommandLine& line) override;
  bool InterpretResult(uint32_t exitCode) override;
  void OnSuccess(int32_t runResult) override;
  void OnFailure(int32_t runResult) override;

private:
  static Text GetToolPath();
  bool HasTool() const;
  TextView GetParseSwitch() const;

  TPALCompilerVersion FCompiler = {};
  bool FIncludeFormFiles = false, FQuiet = false;
  TPALParseOption FParseFiles = TPALParseOption::poAll;
  Text FProjectFile, FConditionals;
  TPALReportFormat FReportFormat = TPALReportFormat::Default;
  Text FLimitsFile, FReportRoot, FSearchFolders, FExcludeFolders;
  Text FParameters;  // of the latest run, as they may be shown
};
void PascalAnalyzerPage(PageBuilder& p);

}  // namespace Orvane::Delphi
