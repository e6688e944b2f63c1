/*
 * Reads the unit search paths that the IDEs keep in the registry of the current user. The three
 * public readers choose the name of the value, and ReadLibraryValue finds the key for the version
 * and platform.
 */
#include "PlugIns/DelphiPackage/IDE/LibraryPaths.h"

#include "Runtime/Registry.h"

namespace Orvane::Delphi {

// Indexed by the platform, so the names have to stay in the order of TPlatform and a new platform
// needs an entry here.
TextView LibraryNameOf(TPlatform platform) {
  constexpr TextView names[] = {u"Win32", u"Win64", u"Win64x", u"OSX32", u"Linux64", u"OSX64", u"OSXArm64"};
  return names[size_t(platform)];
}

bool HasLibraryPath(TCompilerVersion version, TPlatform platform) {
  using enum TCompilerVersion;
  switch (platform) {
    case TPlatform::Win32: return version != BCB7;
    case TPlatform::Win64:
    case TPlatform::OSX32: return version >= DelphiXE2;
    case TPlatform::Linux64: return version >= Delphi10Tokyo;
    case TPlatform::OSX64: return version >= Delphi10_3;
    case TPlatform::OSXARM64: return version >= Delphi11;
    case TPlatform::Win64x: return version >= Delphi12;
  }
  return false;
}

static Text ReadLibraryValue(TCompilerVersion version, TPlatform platform, TextView name) {
  const TextView ide = CompilerOf(version).RegistryKey;
  if (ide.empty()) return {};
  const TRegistryKey library(TRegistryRoot::HKEY_CURRENT_USER, Concat({ide, u"\\Library"}));
  const bool isByPlatform = version >= TCompilerVersion::DelphiXE2;
  // DelphiXE2 and later have a subkey for each platform, such as Library\Win64. For older versions
  // the platform is ignored and the value is read from Library itself.
  return (isByPlatform ? library.Subkey(LibraryNameOf(platform)) : library).ReadText(name);
}

Text GetLibraryPathFromRegistry(TCompilerVersion version, TPlatform platform) {
  // Delphi3 writes the name of this value without a space.
  return ReadLibraryValue(version, platform,
                          version == TCompilerVersion::Delphi3 ? u"SearchPath" : u"Search Path");
}

Text GetDebugDCUPathFromRegistry(TCompilerVersion version, TPlatform platform) {
  return ReadLibraryValue(version, platform, u"Debug DCU Path");
}

Text GetTranslatedLibraryPathFromRegistry(TCompilerVersion version, TPlatform platform) {
  if (version < TCompilerVersion::Delphi2010) return {};
  return ReadLibraryValue(version, platform, u"Translated Library Path");
}

}  // namespace Orvane::Delphi
