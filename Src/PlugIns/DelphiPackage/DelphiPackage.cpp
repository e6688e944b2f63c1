#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerOptions.h"
#include "PlugIns/DelphiPackage/PascalAnalyzer/PascalAnalyzer.h"
#include "PlugIns/DelphiPackage/Projects/ProjectGroup.h"
#include "PlugIns/DelphiPackage/UnitTests/TestPrograms.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::Delphi;
  TSerializationRegistry::RegisterClass<TDelphiCompilerOptions>();
  RegisterPALOptions();
  context.RegisterActions({
      {u"Source Code Tools", ActionClass<TPMPALAction>, u"PAL", {Page<PascalAnalyzerPage>}},
      {u"Compilers", ActionClass<TBPGFileIterator>, u"BPG", {Page<ProjectGroupPage>}},
      {u"Unit Testing", ActionClass<TDUnitAction>, u"DUNIT", {Page<DUnitPage>}},
      {u"Unit Testing", ActionClass<TTestrelAction>, u"DUNIT", {Page<TestrelPage>}},
  });
  if (!context.GetIsIDE()) return;
  OptionsService()->RegisterOptionPages(u"Source Code Tools", u"Pascal Analyzer", {OptionPage<PALOptionsPage>});
}
