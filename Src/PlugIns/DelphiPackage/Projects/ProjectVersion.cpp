#include "PlugIns/DelphiPackage/Projects/ProjectVersion.h"

#include "PlugIns/DelphiPackage/Projects/VersionStores.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"

namespace Orvane::Delphi {
namespace {

using enum TCompilerVersion;
using TInfo = TVersionInfoContainer;

constexpr struct {
  TextView Name;
  int32_t TInfo::*Field;
  int32_t Usual;
} Numbers[] = {
    {u"MajorVer", &TInfo::MajorVersion, 1},
    {u"MinorVer", &TInfo::MinorVersion, 0},
    {u"Release", &TInfo::ReleaseVersion, 0},
    {u"Build", &TInfo::BuildVersion, 0},
}, Languages[] = {
    {u"Locale", &TInfo::Locale, 3081},
    {u"CodePage", &TInfo::CodePage, 1252},
};

constexpr std::pair<TextView, bool TInfo::*> Flags[] = {
    {u"AutoIncBuild", &TInfo::AutoIncBuild},
    {u"Debug", &TInfo::IsDebug},
    {u"PreRelease", &TInfo::IsPreRelease},
    {u"Special", &TInfo::IsSpecial},
    {u"Private", &TInfo::IsPrivate},
};

void Read(const TVersionStore& store, TVersionParts parts, TInfo& info) {
  const TSettingValues& values = store.Values();
  for (auto& each : Numbers) info.*each.Field = values.ReadInteger(each.Name, each.Usual);
  if (parts == TVersionParts::Numbers) return;
  info.IncludeVersionInfo = values.ReadBool(u"IncludeVerInfo", false);
  for (auto& [name, field] : Flags) info.*field = values.ReadBool(name, false);
  info.SetFileType(TVersionFileType::DLL, values.ReadBool(u"DLL", false));
  for (auto& each : Languages) info.*each.Field = values.ReadInteger(each.Name, each.Usual);
  info.VersionInfoKeys.Clear();
  store.ReadKeys(info.VersionInfoKeys);
}

void CollectKeys(const TInfo& info, const TExpandExpression& expand, TStrings& keys) {
  for (int i = 0; i < info.VersionInfoKeys.GetCount(); ++i)
    keys.Add(Concat({info.VersionInfoKeys.GetName(i), u"=", expand(info.VersionInfoKeys.GetValueFromIndex(i))}));
  keys.SetValue(u"CompileDate", info.IncludeCompileDate ? info.GetCompileDate() : Text());
  if (info.AutoUpdateFileVersionString) keys.SetValue(u"FileVersion", info.GetFileVersion());
  if (!info.AutoUpdateProductVersionString) return;
  const Text product = info.GetProductVersion();
  keys.SetValue(u"ProductVersion", product.empty() ? info.GetFileVersion() : expand(product));
}

void WriteAll(TVersionStore& store, const TInfo& info, const TExpandExpression& expand) {
  for (auto& [name, field] : Flags) store.WriteBool(name, info.*field);
  store.WriteBool(u"DLL", info.FileType == TVersionFileType::DLL);
  for (auto& each : Languages) store.WriteInteger(each.Name, info.*each.Field);
  TStrings keys;
  CollectKeys(info, expand, keys);
  store.WriteKeys(keys);
}

void WriteFileVersion(TVersionStore& store, const TInfo& info) {
  TStrings keys;
  store.ReadKeys(keys);
  keys.SetValue(u"FileVersion", info.GetFileVersion());
  store.WriteKeys(keys);
}

void Write(TVersionStore& store, TCompilerVersion version, TVersionParts parts, const TInfo& info,
           const TExpandExpression& expand) {
  for (auto& each : Numbers) store.WriteInteger(each.Name, info.*each.Field);
  const bool isAll = parts == TVersionParts::All;
  if (isAll || version < DelphiXE2) store.WriteBool(u"IncludeVerInfo", info.IncludeVersionInfo);
  if (isAll) WriteAll(store, info, expand);
  else if (version < DelphiXE2 && info.AutoUpdateFileVersionString) WriteFileVersion(store, info);
}

void CheckVersion(TCompilerVersion version) {
  if (IsCBuilder(version))
    throw Exception(Text(CompilerOf(version).Title) + u" projects have no version that can be read");
}

TXmlSource OpenSource(const Text& file) {
  try {
    return TXmlSource(file);
  } catch (const Exception& error) {
    throw Exception(u"Error loading dproj file : " + error.Message());
  }
}

std::unique_ptr<TVersionStore> StoreOf(TXmlSource& source, const TBuildTarget& target) {
  if (target.Version < DelphiXE2) return std::make_unique<TPersonalityVersion>(source);
  return std::make_unique<TMSBuildVersion>(source, target);
}

}  // namespace

void LoadVersionInfo(TextView projectFile, const TBuildTarget& target, TVersionParts parts, TInfo& info) {
  CheckVersion(target.Version);
  const Text file = SettingsFileOf(projectFile, target.Version);
  const bool isIni = target.Version < Delphi2005;
  if (!FileSystem::FileExists(file)) {
    const TextView reason = isIni ? u"Error loading version numbers from dof file\r\nSettings file"
                                  : u"Error loading Version numbers from settings file.\r\nSettings File";
    throw Exception(Concat({reason, u" does not exist : ", file}));
  }
  if (isIni) {
    IniDocument document = IniDocument::Load(file);
    return Read(TIniVersion(document), parts, info);
  }
  TXmlSource source = OpenSource(file);
  Read(*StoreOf(source, target), parts, info);
}

void SaveVersionInfo(TextView projectFile, const TBuildTarget& target, TVersionParts parts, const TInfo& info,
                     const TExpandExpression& expand) {
  CheckVersion(target.Version);
  const Text file = SettingsFileOf(projectFile, target.Version);
  if (target.Version < Delphi2005)
    return ChangeIniFile(file, [&](IniDocument& document) {
      TIniVersion store(document);
      Write(store, target.Version, parts, info, expand);
    });

  if (!FileSystem::FileExists(file)) throw Exception(u"File does not exist : " + file);
  TXmlSource source = OpenSource(file);
  // In MSBuild projects, the references in the action's keys stay references.
  const TExpandExpression keep = [](const Text& value) { return value; };
  Write(*StoreOf(source, target), target.Version, parts, info, target.Version < DelphiXE2 ? expand : keep);
  try {
    source.Save();
  } catch (const Exception& error) {
    throw Exception(u"Error saving changes to settings file : " + error.Message());
  }
}

}  // namespace Orvane::Delphi
