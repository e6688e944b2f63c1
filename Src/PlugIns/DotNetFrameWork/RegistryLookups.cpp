#include "PlugIns/DotNetFrameWork/RegistryLookups.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"
#include "Runtime/Strings.h"

namespace Orvane::DotNet {

using enum TRegistryRoot;

// Most are registered by hexadecimal numbers; some tools write decimal ones.
static std::vector<TRegistryKey> KeysOfTypeLibrary(const Text& guid, int32_t majorVersion, int32_t minorVersion) {
  const TRegistryKey versions(HKEY_CLASSES_ROOT, u"TypeLib\\" + guid);
  return {versions.Subkey(Concat({HexText(uint32_t(majorVersion)), u".", HexText(uint32_t(minorVersion))})),
          versions.Subkey(Concat({IntToText(majorVersion), u".", IntToText(minorVersion)}))};
}

Text FindTypLib(const Text& guid, int32_t majorVersion, int32_t minorVersion, int32_t locale) {
  for (const TRegistryKey& version : KeysOfTypeLibrary(guid, majorVersion, minorVersion)) {
    const TRegistryKey key = version.Subkey(HexText(uint32_t(locale)) + u"\\win32");
    if (key.Exists()) return key.ReadText({});
  }
  return {};
}

Text FindPrimaryInterop(const Text& guid, int32_t majorVersion, int32_t minorVersion) {
  const Text cache = GetGACFolder();
  if (cache.empty()) throw Exception(u"Could not detect the location of the GAC!");
  for (const TRegistryKey& key : KeysOfTypeLibrary(guid, majorVersion, minorVersion)) {
    TStrings name;  // "Office, Version=1.2.0.0, Culture=neutral, PublicKeyToken=0123456789abcdef"
    name.SetCommaText(key.ReadText(u"PrimaryInteropAssemblyName"));
    if (name.IsEmpty()) continue;
    return Concat({Path::WithSeparator(cache), name[0], u"\\", name.GetValue(u"Version"), u"__",
                   name.GetValue(u"PublicKeyToken"), u"\\", name[0], u".dll"});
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
