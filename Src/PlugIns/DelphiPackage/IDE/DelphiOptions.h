#pragma once

#include "Core/Options/OptionsService.h"
#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

#include <array>
#include <optional>

namespace Orvane::Delphi {

// What a user has set for all Delphi projects.
class TPMDelphiOptions : public TPMOptionsObject {
public:
  static void Describe(ClassBuilder<TPMDelphiOptions>& c);
  void LoadOptions(TPMOptionsStore& reader) override;
  void SaveOptions(TPMOptionsStore& writer) const override;

  bool UseRegForLibraryPath = true;  // the IDEs' paths in place of these, which are kept
  // The path of the IDE until another path is set. Both functions raise for a platform that the version
  // doesn't know.
  Text GetLibraryPath(TCompilerVersion version, TPlatform platform) const;
  void SetLibraryPath(TCompilerVersion version, TPlatform platform, const Text& path);

  // Whether the environment variables of the IDE become system variables.
  bool GetReadEnvironmentVars(TCompilerVersion version) const { return FReadEnvVars.at(size_t(version)); }
  void SetReadEnvironmentVars(TCompilerVersion version, bool value) { FReadEnvVars.at(size_t(version)) = value; }

  int32_t DefaultCodePage = 1252, DefaultLocale = 3081;
  TCompilerVersion DefaultCompilerVersion = TCompilerVersion::Delphi10Tokyo;  // of new actions
  Text ResourceCompilerLocation;

protected:
  void AfterConstruction() override;

private:
  static constexpr size_t VersionCount = size_t(TCompilerVersion::Delphi13) + 1;
  std::array<std::array<std::optional<Text>, VersionCount>, size_t(TPlatform::OSXARM64) + 1> FLibraryPaths;
  std::array<bool, VersionCount> FReadEnvVars{};
};

inline Ref<TPMDelphiOptions> DelphiOptions() { return Options<TPMDelphiOptions>(); }
void RegisterDelphiOptions();

// The names of the options for one version; empty where it has none.
Text EnvironmentOptionOf(TCompilerVersion version);
Text LibraryPathOptionOf(TCompilerVersion version, TPlatform platform);

// The library path that builds use, of the IDE or of the options.
Text GetDelphiLibraryPath(TCompilerVersion version, TPlatform platform);
// The library path of a new compiler action.
inline Text InitialLibraryPath() {
  return GetDelphiLibraryPath(DelphiOptions()->DefaultCompilerVersion, TPlatform::Win32);
}

}  // namespace Orvane::Delphi
