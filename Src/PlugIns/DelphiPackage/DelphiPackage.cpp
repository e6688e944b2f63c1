/*
 * Registers what the package offers when it is loaded: its serialized class, options, system
 * variables, actions and script names, and in the IDE also a wizard, editors and option pages.
 * PMRegister runs straight through once, and each action is listed with its category, its class
 * and the pages that edit it. Everything a build needs without the IDE has to come before the
 * early return.
 */
#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "PlugIns/DelphiPackage/Compiler/ChangeVersionWizard.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerEditors.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptionPages.h"
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"
#include "PlugIns/DelphiPackage/IDE/IDEVariables.h"
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/PascalAnalyzer/PascalAnalyzer.h"
#include "PlugIns/DelphiPackage/Projects/ProjectGroup.h"
#include "PlugIns/DelphiPackage/Resources/ResourceCompiler.h"
#include "PlugIns/DelphiPackage/ScriptNames.h"
#include "PlugIns/DelphiPackage/UnitTests/TestPrograms.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Delphi;
  TSerializationRegistry::RegisterClass<TDelphiCompilerOptions>();
  RegisterDelphiOptions();
  RegisterPALOptions();
  InitSystemVariables(context);
  // The order of the pages within an entry belongs to that action alone. Two entries may share a
  // name such as "DUNIT", so that text doesn't identify an action.
  context.RegisterActions({
      {u"Compilers", ActionClass<TDelphiCompilerAction>, u"DELPHI",
       {Page<ProjectPage>, Page<CompilerPage>, Page<LinkerPage>, Page<DirectoriesPage>, Page<VersionInfoPage>,
        Page<ResourcesPage>, Page<PlatformSDKPage>, Page<CBuilderOutputPage>}},
      {u"Compilers", ActionClass<TBorlandResourceCompilerAction>, u"BRCC", {Page<ResourceCompilerPage>}},
      {u"Source Code Tools", ActionClass<TPMPALAction>, u"PAL", {Page<PascalAnalyzerPage>}},
      {u"Compilers", ActionClass<TBPGFileIterator>, u"BPG", {Page<ProjectGroupPage>}},
      {u"Unit Testing", ActionClass<TDUnitAction>, u"DUNIT", {Page<DUnitPage>}},
      {u"Unit Testing", ActionClass<TTestrelAction>, u"DUNIT", {Page<TestrelPage>}},
  });
  RegisterScriptNames();
  // What follows is registered only in the IDE. An action or option moved below this line would be
  // unknown wherever builds run without it.
  if (!context.GetIsIDE()) return;
  TCoreWizardService::RegisterWizardClass<TDelphiChangeCompilerVersionWizard>(
      u"Change Delphi Compiler Version", u"Change Delphi Compiler Version", u"DELPHI", true);
  RegisterCompilerEditors();
  RegisterDelphiOptionPages();
  RegisterResourceCompilerEditors();
  OptionsService()->RegisterOptionPages(u"Source Code Tools", u"Pascal Analyzer", {OptionPage<PALOptionsPage>});
}
