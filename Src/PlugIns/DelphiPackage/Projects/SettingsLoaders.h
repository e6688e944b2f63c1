#pragma once

#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

// The loaders, one for each format.
namespace Orvane::Delphi {

struct TSettingsRequest {
  const Text& File;
  TPMUseProjectSettings Groups;
  const TBuildTarget& Target;
  TDelphiCompilerOptions& Options;
  bool Wants(TPMUseProjectSetting group) const { return Groups.Contains(group); }
};

void LoadDOFSettings(const TSettingsRequest& request);
void LoadBDSPROJSettings(const TSettingsRequest& request);
// These answer whether the project has the configuration.
bool LoadDelphi2007Settings(const TSettingsRequest& request);
bool LoadMSBuildSettings(const TSettingsRequest& request);

}  // namespace Orvane::Delphi
