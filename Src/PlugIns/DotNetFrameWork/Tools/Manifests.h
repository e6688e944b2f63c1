#pragma once

#include "PlugIns/DotNetFrameWork/DotNetAction.h"

namespace Orvane::DotNet {

enum class TPMDotNetManifestMode { mmApplication, mmDeployment, mmUpdate };
inline void Describe(EnumBuilder<TPMDotNetManifestMode>& e) { e.Members(u"mmApplication mmDeployment mmUpdate"); }

// The manifests of an application that installs itself from the network, by mage.exe.
class TPMMageAction : public TPMDotNetAction {
public:
  static void Describe(ClassBuilder<TPMMageAction>& c);
  TDotNetTool GetTool() const override { return {u"mage.exe", ttSDK}; }

protected:
  bool GetCommandLine(TCommandLine& line) override;
  TExpanded GetStartingDir(const TExpanded& /*executable*/) override { return ExpandWorkingFolder(FProjectPath); }
  void OnOutputLine(const Text& line, bool isError) override;
  bool InterpretResult(uint32_t exitCode) override { return exitCode == 0 && !FHasComplained; }

private:
  void AddApplication(TCommandLine& line) const;
  void AddDeployment(TCommandLine& line) const;
  void AddCommonOptions(TCommandLine& line) const;

  TPMDotNetManifestMode FManifestType = TPMDotNetManifestMode::mmApplication;
  Text FProjectPath, FProjectName, FVersion, FTargetProcessor = u"msil";
  Text FCertificate, FCertPassword;
  bool FSignManifest = false;  // projects have it; the certificate decides
  Text FApplicationFilesPath, FAppToFile, FTrustLevel = u"Intranet";
  Text FAppManifestPath, FProviderUrl, FDeployToFile;
  bool FInstallLocal = true;
  Text FUpdateTarget;
  bool FHasComplained = false;
};

void MagePage(PageBuilder& p);
void MageManifestPage(PageBuilder& p);

}  // namespace Orvane::DotNet
