#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/DotNetFrameWork/Tools/ASPNetCompiler.h"
#include "PlugIns/DotNetFrameWork/Tools/Assembler.h"
#include "PlugIns/DotNetFrameWork/Tools/AssemblyCaches.h"
#include "PlugIns/DotNetFrameWork/Tools/GenericTools.h"
#include "PlugIns/DotNetFrameWork/Tools/Manifests.h"
#include "PlugIns/DotNetFrameWork/Tools/NativeImages.h"
#include "PlugIns/DotNetFrameWork/Tools/RegisterAssemblies.h"
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"
#include "PlugIns/DotNetFrameWork/Tools/TypeLibraries.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::DotNet;
  constexpr TextView tools = u".Net Tools";
  context.RegisterActions({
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
      {tools,
       ActionClass<TPMNGen20InstallAction>,
       u"NGENINSTALL",
       {Page<NGenAssemblyPage>, Page<NGenInstallOptionsPage>}},
      {tools,
       ActionClass<TPMNGen20UninstallAction>,
       u"NGENUNINSTALL",
       {Page<NGenAssemblyPage>, Page<NGenUninstallOptionsPage>}},
      {tools, ActionClass<TPMNGen20UpdateAction>, u"NGENUPDATE", {Page<NGenUpdatePage>}},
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
}
