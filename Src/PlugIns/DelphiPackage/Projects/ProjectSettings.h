#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerOptions.h"

// What the IDE keeps of a project in a file beside its source: ".dof", ".bdsproj" or ".dproj", by its version.
// Every path may name the source or the settings. What can't be read raises.
namespace Orvane::Delphi {

// Groups of settings that an action can take from the project.
enum class TPMUseProjectSetting { usPackages, usCompiler, usLinker, usDirectories, usVersionInfo };
inline void Describe(EnumBuilder<TPMUseProjectSetting>& e) {
  e.Members(u"usPackages usCompiler usLinker usDirectories usVersionInfo");
}
using TPMUseProjectSettings = TSet<TPMUseProjectSetting>;
inline constexpr auto AllProjectSettings = TPMUseProjectSettings::FromBits(31);

// What a project is built for.
struct TBuildTarget {
  TCompilerVersion Version;
  Text Configuration;                    // "Release"; older versions than Delphi 2007 have none
  TPlatform Platform = TPlatform::Win32;  // counts from Delphi XE2 on
  Text PlatformName() const;             // empty before that
};

Text SettingsFileOf(TextView projectFile, TCompilerVersion version);

// Loads the wanted groups of settings; the others stay as they are, as do all where a Delphi before 2007 has
// no settings file. Returns a warning, or an empty text: a configuration that the project lacks has the
// settings of a new project.
Text LoadSettings(TextView projectFile, TPMUseProjectSettings groups, const TBuildTarget& target,
                  TDelphiCompilerOptions& options);
Text NoConfiguration(const TBuildTarget& target);  // the beginning of such messages

// From Delphi 2009 on:
// What the package manager is told, as lines "name=value"; none when the project doesn't use it.
std::vector<Text> LoadZorpSettings(TextView projectFile, const TBuildTarget& target);
Text GetRIDLFileName(TextView projectFile);         // the source of its type library; empty when it has none
std::vector<Text> GetProjectResources(TextView projectFile);  // as lines of a resource script

}  // namespace Orvane::Delphi
