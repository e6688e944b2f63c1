#include "Core/Actions/Packages/PackageExports.h"
#include "PlugIns/DotNetFrameWork/Tools/StrongNames.h"

// Designers show categories and actions in this order.
void PMRegister(const Orvane::TPackageLoadContext& context) {
  using namespace Orvane;
  using namespace Orvane::DotNet;
  constexpr TextView tools = u".Net Tools";
  context.RegisterActions({
      {tools, ActionClass<TSNGenerateKeyPair>, u"GENKEYPAIR", {Page<GenerateKeyPairPage>}},
      {tools, ActionClass<TSNVerifyAssembly>, u"VERIFYSN", {Page<VerifyStrongNamePage>}},
      {tools, ActionClass<TSNInstallKeyPair>, u"INSTALLKEY", {Page<InstallKeyPairPage>}},
      {tools, ActionClass<TSNExtractPublicKey>, u"EXTRACTKEY", {Page<ExtractPublicKeyPage>}},
      {tools, ActionClass<TSNResignAssembly>, u"RESIGNASS", {Page<ResignAssemblyPage>}},
      {tools, ActionClass<TSNGenericSN>, u"RUNSN", {Page<GenericStrongNamePage>}},
  });
}
