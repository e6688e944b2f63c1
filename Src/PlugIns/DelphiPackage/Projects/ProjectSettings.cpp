#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

#include "PlugIns/DelphiPackage/Projects/SettingsLoaders.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

Text TBuildTarget::PlatformName() const { return Version < DelphiXE2 ? Text() : PlatformToString(Platform); }

Text SettingsFileOf(TextView projectFile, TCompilerVersion version) {
  const TextView extension = version < Delphi2005 ? u".dof" : version < Delphi2007 ? u".bdsproj" : u".dproj";
  return Path::ChangeExtension(projectFile, extension);
}

Text LoadSettings(TextView projectFile, TPMUseProjectSettings groups, const TBuildTarget& target,
                  TDelphiCompilerOptions& options) {
  if (IsCBuilder(target.Version))
    throw Exception(Text(CompilerOf(target.Version).Title) + u" projects have no settings that can be read");
  const Text file = SettingsFileOf(projectFile, target.Version);
  const TSettingsRequest request{file, groups, target, options};
  if (target.Version < Delphi2007) {
    if (target.Version < Delphi2005) LoadDOFSettings(request);
    else if (FileSystem::FileExists(file)) LoadBDSPROJSettings(request);
    return {};
  }
  if (!FileSystem::FileExists(file)) throw Exception(u"File does not exist : " + file);
  const bool isKnown =
      target.Version == Delphi2007 ? LoadDelphi2007Settings(request) : LoadMSBuildSettings(request);
  if (isKnown) return {};
  return NoConfiguration(target) + u": default settings are used";
}

Text NoConfiguration(const TBuildTarget& target) {
  return Concat({u"The project has no configuration \"", target.Configuration, u"\""});
}

}  // namespace Orvane::Delphi
