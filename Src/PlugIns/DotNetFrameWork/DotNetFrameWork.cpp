#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfoToPropertySet.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/UpdateAssemblyInfo.h"
#include "PlugIns/DotNetFrameWork/BuildTools/NAnt.h"
#include "PlugIns/DotNetFrameWork/Testing/FxCop.h"
#include "PlugIns/DotNetFrameWork/Testing/NUnit.h"
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"

namespace {

// Where the user says which tools there are.
template <class T, void (*Page)(Orvane::PageBuilder&)>
void RegisterToolOptions(const Orvane::TPackageLoadContext& context, Orvane::TextView category, Orvane::TextView icon) {
  using namespace Orvane;
  OptionsService()->RegisterOption<T>({.Category = Text(category), .Icon = Text(icon)});
  if (context.GetIsIDE())
    OptionsService()->RegisterOptionPages(category, ClassInfo::Of<T>().Title(), {OptionPage<Page>});
}

}  // namespace

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::DotNet;
  constexpr TextView tools = u".Net Tools";
  context.RegisterActions({
      {u"Compilers",
       ActionClass<TPMAssemblyInfoUpdaterAction>,
       u"ASSEMBLYUPATER",
       {Page<AssemblyInfoUpdaterPage>, Page<AssemblyInfoAttributesPage>}},
      {u"Property Sets",
       ActionClass<TAssemblyInfoToPropSetAction>,
       u"ASSEMBLYINFOPROPSET",
       {Page<AssemblyInfoToPropertySetPage>}},
      {tools, ActionClass<TSNGenerateKeyPair>, u"GENKEYPAIR", {Page<GenerateKeyPairPage>}},
      {tools, ActionClass<TSNVerifyAssembly>, u"VERIFYSN", {Page<VerifyStrongNamePage>}},
      {tools, ActionClass<TSNInstallKeyPair>, u"INSTALLKEY", {Page<InstallKeyPairPage>}},
      {tools, ActionClass<TSNExtractPublicKey>, u"EXTRACTKEY", {Page<ExtractPublicKeyPage>}},
      {tools, ActionClass<TSNResignAssembly>, u"RESIGNASS", {Page<ResignAssemblyPage>}},
      {tools, ActionClass<TSNGenericSN>, u"RUNSN", {Page<GenericStrongNamePage>}},
      {u"Unit Testing",
       ActionClass<TPMNUnitAction>,
       u"NUNIT",
       {Page<NUnitFilesPage>, Page<NUnitActionOptionsPage>}},
      {u"Build Tools", ActionClass<TNAntAction>, u"NANTICON", {Page<NAntPage>}},
      {tools,
       ActionClass<TPMFxCopAction>,
       u"FXCOPICON",
       {Page<FxCopTargetsPage>, Page<FxCopRulesPage>, Page<FxCopActionOptionsPage>, Page<FxCopTypesPage>,
        Page<FxCopAdditionalPage>}},
  });
  DescribeClasses<TOrvaneAssemblyInfo>();
  RegisterToolOptions<TPMNUnitOptions, NUnitOptionsPage>(context, u"Unit Testing", u"NUNIT");
  RegisterToolOptions<TPMNAntOptions, NAntOptionsPage>(context, u"Build Tools", u"NANTICON");
  RegisterToolOptions<TPMFxCopOptions, FxCopOptionsPage>(context, tools, u"FXCOPICON");
}
