#include "PlugIns/DotNetFrameWork/RegistryLookups.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane::DotNet {

using enum TRegistryRoot;

Text FindTypLib(const Text& guid, int32_t majorVersion, int32_t minorVersion, int32_t locale) {
  const TRegistryKey versions(HKEY_CLASSES_ROOT, u"TypeLib\\" + guid);
  // Most are registered by hexadecimal numbers; some tools write decimal ones.
  for (auto* number : {+[](int32_t n) { return HexText(uint32_t(n)); }, +[](int32_t n) { return IntToText(n); }}) {
    const TRegistryKey key = versions.Subkey(Concat(
        {number(majorVersion), u".", number(minorVersion), u"\\", HexText(uint32_t(locale)), u"\\win32"}));
    if (key.Exists()) return key.ReadText({});
  }
  return {};
}

Text GetGACFolder() {
  const Text location =
      TRegistryKey(HKEY_LOCAL_MACHINE, u"Software\\Microsoft\\Fusion").ReadText(u"CacheLocation");
  if (!location.empty()) return location;
  const Text usual = Path::Join(TPathUtils::GetWinDirectory(), u"assembly\\GAC\\");
  return FileSystem::DirectoryExists(usual) ? usual : Text();
}

Text FindAssemblyKeyFolder(const Text& keyPath) {
  const size_t lastSeparator = keyPath.rfind(u'\\');
  if (lastSeparator == Text::npos) return {};
  const Text name = keyPath.substr(lastSeparator + 1);
  if (name == u"primary interop assemblies")
    return Path::Drive(TPathUtils::GetSysDirectory()) +
           u"\\Program Files\\Microsoft.NET\\Primary Interop Assemblies\\";
  const TRegistryKey folders(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Microsoft\\.NETFramework\\AssemblyFolders");
  return folders.Subkey(name).ReadText({});
}

Text FindAssemblyPath(TextView fragment, const TRegistryKey& key) {
  for (auto& name : key.KeyNames())
    if (UpperCase(name).find(UpperCase(fragment)) != Text::npos) return ReplaceAll(name, u"|", u"\\");
  return {};
}

Text FindProgramOfUser(TextView name) {
  return FindAssemblyPath(name, TRegistryKey(HKEY_CURRENT_USER, u"SOFTWARE\\Microsoft\\Installer\\Assemblies"));
}

Text FindProgramOfMachine(TextView name) {
  return FindAssemblyPath(name, TRegistryKey(HKEY_CLASSES_ROOT, u"Installer\\Assemblies"));
}

}  // namespace Orvane::DotNet
