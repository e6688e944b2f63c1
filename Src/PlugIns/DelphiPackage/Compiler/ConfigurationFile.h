#pragma once

#include "Core/Actions/Action.h"
#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

// The file that the command-line compiler takes its switches from, one a line.
namespace Orvane::Delphi {

enum class TPlatformSDKType { ProjectSDK, FileSDK, CustomSDK };
inline void Describe(EnumBuilder<TPlatformSDKType>& e) { e.Members(u"ProjectSDK FileSDK CustomSDK"); }

// Where the platform SDK is described: by the project, by a file, or by these paths.
struct TPlatformSDKSettings {
  TPlatformSDKType Type = TPlatformSDKType::ProjectSDK;
  Text File;
  Text SysRoot, LibPath, FrameworkPath;
};

struct TConfigurationRequest {
  TPMAction& Action;  // expands references; its script OnGenerateCFG may change the library path
  const TDelphiCompilerOptions& Options;
  Text ProjectFile;  // relative output folders lie below its folder
  Text SettingsFile;
  TBuildTarget Target;
  TPlatformSDKSettings SDK = {};
};
// Makes the output folders, too. What goes wrong is raised.
std::vector<Text> GenerateCFG(const TConfigurationRequest& request);

// The unit scopes with those that the IDE always adds.
Text EnsureNamespaces(const Text& namespaces, TFrameWorkType framework, TPlatform platform);

}  // namespace Orvane::Delphi
