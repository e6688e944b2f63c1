#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Scripting/ScriptingService.h"
#include "PlugIns/DotNetFrameWork/Documentation/NDoc.h"
#include "PlugIns/DotNetFrameWork/Documentation/Sandcastle.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/Demeanor.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/Dotfuscator.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/XenoCode.h"
#include "PlugIns/DotNetFrameWork/Tools/ComReference.h"
#include "PlugIns/DotNetFrameWork/Tools/ResGen.h"
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"

namespace {

// Where the user says which tools there are.
template <class T, void (*Page)(Orvane::PageBuilder&)>
void RegisterToolOptions(const Orvane::TPackageLoadContext& context, Orvane::TextView category,
                         Orvane::TextView icon) {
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
  constexpr TextView tools = u".Net Tools", help = u"Help Compilers", obfuscation = u"Obfuscation";
  context.RegisterActions({
      {tools, ActionClass<TSNGenerateKeyPair>, u"GENKEYPAIR", {Page<GenerateKeyPairPage>}},
      {tools, ActionClass<TSNVerifyAssembly>, u"VERIFYSN", {Page<VerifyStrongNamePage>}},
      {tools, ActionClass<TSNInstallKeyPair>, u"INSTALLKEY", {Page<InstallKeyPairPage>}},
      {tools, ActionClass<TSNExtractPublicKey>, u"EXTRACTKEY", {Page<ExtractPublicKeyPage>}},
      {tools, ActionClass<TSNResignAssembly>, u"RESIGNASS", {Page<ResignAssemblyPage>}},
      {tools, ActionClass<TSNGenericSN>, u"RUNSN", {Page<GenericStrongNamePage>}},
      {help, ActionClass<TPMNDocAction>, u"NDOCICON", {Page<NDocPage>, Page<NDocDocumenterPage>}},
      {tools, ActionClass<TPMResGenAction>, u"RESGEN", {Page<ResGenPage>, Page<ResGenInputPage>}},
      {obfuscation, ActionClass<TPMDotfuscatorAction>, u"DotfuscatorICON", {Page<DotfuscatorPage>}},
      {obfuscation,
       ActionClass<TPMDemeanorAction>,
       u"DemeanorICON",
       {Page<DemeanorPage>, Page<DemeanorExcludePage>}},
      {obfuscation,
       ActionClass<TPMXenoCodeAction>,
       u"XenoCodeICON",
       {Page<XenoCodePage>, Page<XenoCodeSettingsPage>}},
      {tools, ActionClass<TPMDotNetComReferenceFixAction>, u"ASSEMBLYUPATER", {Page<ComReferencePage>}},
      {help,
       ActionClass<TPMSandCastleXslTransformAction>,
       u"SANDCASTLEXSL",
       {Page<SandcastleTransformPage>, Page<SandcastleTransformArgumentsPage>}},
      {help, ActionClass<TPMSandCastleBuildAssemblerAction>, u"SANDCASTLEBUILD", {Page<SandcastleTopicsPage>}},
      {help,
       ActionClass<TPMSandCastleMRefBuilderAction>,
       u"SANDCASTLEMREF",
       {Page<SandcastleReflectionPage>, Page<SandcastleReflectionOptionsPage>}},
  });
  RegisterToolOptions<TPMNDocOptions, NDocOptionsPage>(context, help, u"NDOCICON");
  RegisterToolOptions<TPMDotfuscatorOptions, DotfuscatorOptionsPage>(context, tools, u"DotfuscatorICON");
  RegisterToolOptions<TPMDemeanorOptions, DemeanorOptionsPage>(context, tools, u"DemeanorICON");
  RegisterToolOptions<TPMXenoCodeOptions, XenoCodeOptionsPage>(context, tools, u"XenoCodeICON");
  RegisterToolOptions<TPMSandCastleOptions, SandcastleOptionsPage>(context, tools, u"SANDCASTLE");
  CoreScriptingService().RegisterEnumConstants<TNDocVersion>();
  CoreScriptingService().RegisterEnumConstants<TXenoCodeVersion>();
}
