/*
 * Declares the FxCop action, its options object and the functions that lay out their property
 * pages. The action keeps its settings in plain texts and flags. Its const helpers write into a
 * TCommandLine passed by reference and leave the action itself unchanged, while Run takes the
 * finished line with the executable and hands output back through a list.
 */
#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/Switches.h"
#include "Core/Options/OptionsService.h"
#include "Forms/PropertyPage.h"

namespace Orvane::DotNet {

struct TPMFxCopOptions : TPMOptionsObject {
  static void Describe(ClassBuilder<TPMFxCopOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  // Puts the folder of the tool in the place of "$(FxCopDir)".
  Text ReplaceFxCopDir(const Text& text) const;

  // Path of the FxCop console program, edited on FxCopOptionsPage.
  Text FxCopExe;
};
void FxCopOptionsPage(PageBuilder& p);

// Checks assemblies against rules by the console of FxCop. Properties that hold several entries are texts with
// commas between them.
class TPMFxCopAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMFxCopAction>& c);
  bool Execute() override;

protected:
  void AfterConstruction() override;
  Text ActionExpandExpression(const Text& value) const override;

private:
  TExpanded GetExecutable() const;
  void AddParameters(TCommandLine& line) const;
  void AddPath(TCommandLine& line, TextView option, TextView setting, const Text& path) const;
  void AddInput(TCommandLine& line, TextView option, TextView setting, const Text& path) const;
  void AddInputs(TCommandLine& line, TextView option, TextView setting, const Text& list) const;
  void AddRules(TCommandLine& line) const;
  int32_t Run(const TExpanded& executable, const TCommandLine& line, TStrings& output);
  bool SendErrorMessage(uint32_t exitCode);
  void LogOutput(const TStrings& output);

  // The array has no bound here, so its size is known only where it is defined; code that sees
  // just this declaration cannot loop over it.
  static const TSwitch<TPMFxCopAction> Switches[];

  Text FProjectFile, FTargets, FRules, FDirectories, FOutputFilename, FImportReports, FPlatformFolder;
  Text FAnalyzeTypes, FTransformationXSL, FOutXSL, FCulture, FAdditionalCommandLineArgs, FExcludeRules;
  // A new action captures output; the other flags start switched off.
  bool FIgnoreGenerated = false, FCaptureOutput = true, FSummaryReport = false, FVerboseReport = false;
  bool FUpdateProjectFile = false, FApplyXSLToReport = false, FSearchGac = false;
};
void FxCopTargetsPage(PageBuilder& p);
void FxCopRulesPage(PageBuilder& p);
void FxCopActionOptionsPage(PageBuilder& p);
void FxCopTypesPage(PageBuilder& p);
void FxCopAdditionalPage(PageBuilder& p);

}  // namespace Orvane::DotNet
