#include "Core/Actions/Design/PropertyEditors.h"
#include "Core/Actions/Packages/PackageExports.h"
#include "Core/Scripting/ScriptingService.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/AssemblyInfoToPropertySet.h"
#include "PlugIns/DotNetFrameWork/AssemblyInfo/UpdateAssemblyInfo.h"
#include "PlugIns/DotNetFrameWork/BuildTools/MSBuild.h"
#include "PlugIns/DotNetFrameWork/BuildTools/NAnt.h"
#include "PlugIns/DotNetFrameWork/Compilers/CompilerPages.h"
#include "PlugIns/DotNetFrameWork/Compilers/ProjectCompilers.h"
#include "PlugIns/DotNetFrameWork/Compilers/SourceCompilers.h"
#include "PlugIns/DotNetFrameWork/Documentation/NDoc.h"
#include "PlugIns/DotNetFrameWork/Documentation/Sandcastle.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/Demeanor.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/Dotfuscator.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/XenoCode.h"
#include "PlugIns/DotNetFrameWork/Testing/FxCop.h"
#include "PlugIns/DotNetFrameWork/Testing/NUnit.h"
#include "PlugIns/DotNetFrameWork/Tools/ASPNetCompiler.h"
#include "PlugIns/DotNetFrameWork/Tools/Assembler.h"
#include "PlugIns/DotNetFrameWork/Tools/AssemblyCaches.h"
#include "PlugIns/DotNetFrameWork/Tools/ComReference.h"
#include "PlugIns/DotNetFrameWork/Tools/GenericTools.h"
#include "PlugIns/DotNetFrameWork/Tools/Manifests.h"
#include "PlugIns/DotNetFrameWork/Tools/NativeImages.h"
#include "PlugIns/DotNetFrameWork/Tools/RegisterAssemblies.h"
#include "PlugIns/DotNetFrameWork/Tools/ResGen.h"
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"
#include "PlugIns/DotNetFrameWork/Tools/TypeLibraries.h"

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
  constexpr TextView compilers = u"Compilers", tools = u".Net Tools", help = u"Help Compilers",
                     obfuscation = u"Obfuscation";
  context.RegisterActions({
      {compilers,
       ActionClass<TPMAssemblyInfoUpdaterAction>,
       u"ASSEMBLYUPATER",
       {Page<AssemblyInfoUpdaterPage>, Page<AssemblyInfoAttributesPage>}},
      {u"Property Sets",
       ActionClass<TAssemblyInfoToPropSetAction>,
       u"ASSEMBLYINFOPROPSET",
       {Page<AssemblyInfoToPropertySetPage>}},
      {compilers, ActionClass<TPMCSharpCompilerAction>, u"CSHARP", PagesOfCompiler<CSharp>()},
      {compilers, ActionClass<TPMCSProjCompilerAction>, u"CSHARP", {Page<CSharpProjectPage>}},
      {compilers,
       ActionClass<TPMVBDotNetCompilerAction>,
       u"VBDOTNET",
       PagesOfCompiler<VisualBasic>()},
      {compilers, ActionClass<TPMVBProjCompilerAction>, u"VBDOTNET", {Page<VisualBasicProjectPage>}},
      {compilers, ActionClass<TPMJSharpCompilerAction>, u"JSHARP", PagesOfCompiler<JSharp>()},
      {compilers, ActionClass<TPMJSProjCompilerAction>, u"JSHARP", {Page<JSharpProjectPage>}},
      {tools, ActionClass<TPMMageAction>, u"MAGEICON", {Page<MagePage>, Page<MageManifestPage>}},
      {tools, ActionClass<TSNGenerateKeyPair>, u"GENKEYPAIR", {Page<GenerateKeyPairPage>}},
      {tools, ActionClass<TSNVerifyAssembly>, u"VERIFYSN", {Page<VerifyStrongNamePage>}},
      {tools, ActionClass<TSNInstallKeyPair>, u"INSTALLKEY", {Page<InstallKeyPairPage>}},
      {tools, ActionClass<TSNExtractPublicKey>, u"EXTRACTKEY", {Page<ExtractPublicKeyPage>}},
      {tools, ActionClass<TSNResignAssembly>, u"RESIGNASS", {Page<ResignAssemblyPage>}},
      {tools,
       ActionClass<TTLBImportAction>,
       u"RUNTLBIMPORT",
       {Page<TypeLibraryImportPage>, Page<TypeLibraryReferencesPage>, Page<TypeLibraryStrongNamePage>,
        Page<TypeLibraryLoggingPage>}},
      {tools, ActionClass<TTLBExportAction>, u"RUNTLBEXPORT", {Page<TypeLibraryExportPage>}},
      {tools, ActionClass<TSNGenericSN>, u"RUNSN", {Page<GenericStrongNamePage>}},
      {tools, ActionClass<TALGenericAL>, u"RUNAL", {Page<GenericAssemblyLinkerPage>}},
      {u"Build Tools",
       ActionClass<TMSBuildAction>,
       u"MSBUILDICON",
       {Page<MSBuildProjectPage>, Page<MSBuildPropertiesPage>}},
      {compilers,
       ActionClass<TPMBorlandCSBuilderProjCompilerAction>,
       u"BDSPROJ",
       {Page<CSharpBuilderProjectPage>}},
      {u"Unit Testing",
       ActionClass<TPMNUnitAction>,
       u"NUNIT",
       {Page<NUnitFilesPage>, Page<NUnitActionOptionsPage>}},
      {u"Build Tools", ActionClass<TNAntAction>, u"NANTICON", {Page<NAntPage>}},
      {help, ActionClass<TPMNDocAction>, u"NDOCICON", {Page<NDocPage>, Page<NDocDocumenterPage>}},
      {tools, ActionClass<TPMResGenAction>, u"RESGEN", {Page<ResGenPage>, Page<ResGenInputPage>}},
      {tools,
       ActionClass<TPMFxCopAction>,
       u"FXCOPICON",
       {Page<FxCopTargetsPage>, Page<FxCopRulesPage>, Page<FxCopActionOptionsPage>, Page<FxCopTypesPage>,
        Page<FxCopAdditionalPage>}},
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
      {tools,
       ActionClass<TPMNGen20InstallAction>,
       u"NGENINSTALL",
       {Page<NGenAssemblyPage>, Page<NGenInstallOptionsPage>}},
      {tools,
       ActionClass<TPMNGen20UninstallAction>,
       u"NGENUNINSTALL",
       {Page<NGenAssemblyPage>, Page<NGenUninstallOptionsPage>}},
      {tools, ActionClass<TPMNGen20UpdateAction>, u"NGENUPDATE", {Page<NGenUpdatePage>}},
      {help,
       ActionClass<TPMSandCastleXslTransformAction>,
       u"SANDCASTLEXSL",
       {Page<SandcastleTransformPage>, Page<SandcastleTransformArgumentsPage>}},
      {help, ActionClass<TPMSandCastleBuildAssemblerAction>, u"SANDCASTLEBUILD", {Page<SandcastleTopicsPage>}},
      {help,
       ActionClass<TPMSandCastleMRefBuilderAction>,
       u"SANDCASTLEMREF",
       {Page<SandcastleReflectionPage>, Page<SandcastleReflectionOptionsPage>}},
      {tools, ActionClass<TPMMSILAssemblerAction>, u"MSILASSEMBLER", {Page<AssemblerPage>}},
      {tools, ActionClass<TASPIISRegGeneric>, u"RUNASPNETREGIIS", {Page<ASPNetRegistrationPage>}},
      {tools,
       ActionClass<TASPNetCompilerAction>,
       u"ASPNETCOMPILER",
       {Page<ASPNetCompilerPage>, Page<ASPNetTargetPage>, Page<ASPNetStrongNamePage>}},
      {tools, ActionClass<TGACInstallAction>, u"GACINSTALL", {Page<GACInstallPage>}},
      {tools, ActionClass<TGACUninstallAction>, u"GACUNINSTALL", {Page<GACUninstallPage>}},
      {tools, ActionClass<TGACListAction>, u"GACLIST", {Page<GACDownloadCachePage>}},
      {tools, ActionClass<TPMRegasmAction>, u"RUNREGASM", {Page<RegasmPage>}},
      {tools, ActionClass<TRegsvcsAction>, u"REGSVCS", {Page<RegsvcsPage>, Page<RegsvcsVersionPage>}},
  });
  if (context.GetIsIDE())
    RegisterFileEditor<TPMCSProjCompilerAction>(u"ProjectFile", {.Title = u"Select Project File",
                                                                 .DefaultExtension = u"csproj",
                                                                 .Filter = u"C# Projects (*.csproj)|*.csproj"});
  CoreScriptingService().RegisterEnumConstants<TDotNetDebugOptions>();
  CoreScriptingService().RegisterEnumConstants<TDotNetTarget>();
  CoreScriptingService().RegisterEnumConstants<TDotNetWarningLevels>();
  CoreScriptingService().RegisterEnumConstants<TMSBuildVersion>();
  DescribeClasses<TOrvaneAssemblyInfo>();
  RegisterToolOptions<TPMNUnitOptions, NUnitOptionsPage>(context, u"Unit Testing", u"NUNIT");
  RegisterToolOptions<TPMNAntOptions, NAntOptionsPage>(context, u"Build Tools", u"NANTICON");
  RegisterToolOptions<TPMNDocOptions, NDocOptionsPage>(context, help, u"NDOCICON");
  RegisterToolOptions<TPMFxCopOptions, FxCopOptionsPage>(context, tools, u"FXCOPICON");
  RegisterToolOptions<TPMDotfuscatorOptions, DotfuscatorOptionsPage>(context, tools, u"DotfuscatorICON");
  RegisterToolOptions<TPMDemeanorOptions, DemeanorOptionsPage>(context, tools, u"DemeanorICON");
  RegisterToolOptions<TPMXenoCodeOptions, XenoCodeOptionsPage>(context, tools, u"XenoCodeICON");
  RegisterToolOptions<TPMSandCastleOptions, SandcastleOptionsPage>(context, tools, u"SANDCASTLE");
  CoreScriptingService().RegisterEnumConstants<TNDocVersion>();
  CoreScriptingService().RegisterEnumConstants<TXenoCodeVersion>();
}
