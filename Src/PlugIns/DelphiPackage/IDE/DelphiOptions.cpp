/*
 * Holds the user's options for Delphi and decides where a library path comes from: one that was
 * set, or the registry. Names of stored options are built from ShortNames, whose order must match
 * TCompilerVersion, as versions are used as indexes into it. ForEachLibraryPath drives the
 * description, loading and saving of the paths, so all three cover the same pairs of version and
 * platform. Builds ask through GetDelphiLibraryPath, while pages and scripts reach the paths
 * through the described properties.
 */
#include "PlugIns/DelphiPackage/IDE/DelphiOptions.h"

#include "PlugIns/DelphiPackage/IDE/InstalledTools.h"
#include "PlugIns/DelphiPackage/IDE/LibraryPaths.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

namespace Orvane::Delphi {

using enum TCompilerVersion;

namespace {

// How the names of stored options call the versions, in their order.
constexpr TextView ShortNames[] = {
    u"D3",        u"D4",       u"D5",     u"D6",        u"D7",    u"BCB3",  u"BCB4",  u"BCB5",
    u"BCB6",      u"BCB7",     u"D2005",  u"D2006",     u"D2007", u"D2009", u"D2010", u"DXE",
    u"DXE2",      u"DXE3",     u"DXE4",   u"DXE5",      u"DXE6",  u"DXE7",  u"DXE8",  u"D10Seattle",
    u"D10Berlin", u"D10Tokyo", u"D10Rio", u"D10Sydney", u"D11",   u"D12",   u"D13"};

// The later IDEs have given that platform up.
bool IsStoredLibraryPath(TCompilerVersion version, TPlatform platform) {
  return HasLibraryPath(version, platform) && !(platform == TPlatform::OSX32 && version >= Delphi12);
}

template <class Visit> void ForEachLibraryPath(Visit visit) {
  // The table of names sets the limit, so a version without an entry there has no stored paths.
  for (size_t version = 0; version < std::size(ShortNames); version++)
    for (int platform = 0; platform < EnumInfo::Of<TPlatform>().Count(); platform++)
      if (IsStoredLibraryPath(TCompilerVersion(version), TPlatform(platform)))
        visit(TCompilerVersion(version), TPlatform(platform));
}

Text FindMicrosoftResourceCompiler() {
  const auto inFolder = [](TextView key, TextView name, TextView tool) {
    // The folder is checked first, so that a missing registry value doesn't turn into a relative
    // path that happens to exist.
    const Text folder = InstalledToolKey(Concat({u"SOFTWARE\\Microsoft\\VisualStudio\\", key})).ReadText(name);
    const Text path = folder.empty() ? Text() : Path::Join(folder, tool);
    return FileSystem::FileExists(path) ? path : Text();
  };
  // The newest version comes first and the first file found wins. Version 6.0 is tried last and
  // apart, as its key, value and folder differ.
  for (TextView version : {u"10.0", u"9.0", u"8.0", u"7.1", u"7.0"})
    if (Text found = inFolder(Concat({version, u"\\Setup\\VS"}), u"VS7CommonDir", u"Tools\\Bin\\RC.exe");
        !found.empty())
      return found;
  return inFolder(u"6.0\\Setup", u"VSCommonDir", u"MSDev98\\Bin\\RC.exe");
}

}  // namespace

Text EnvironmentOptionOf(TCompilerVersion version) {
  const bool hasSome = version == Delphi6 || version == Delphi7 || version == BCB6 || version >= Delphi2005;
  // Here Delphi2005 is called "D9", but its library path uses the "D2005" of the table. Changing
  // either would lose the values already stored under it.
  const TextView name = version == Delphi2005 ? u"D9" : ShortNames[size_t(version)];
  return hasSome ? Concat({u"Read", name, u"EnvVars"}) : Text();
}

Text LibraryPathOptionOf(TCompilerVersion version, TPlatform platform) {
  const bool isByPlatform = version >= DelphiXE2;
  return !IsStoredLibraryPath(version, platform)
             ? Text()
             : Concat({ShortNames[size_t(version)], u"LibraryPath", isByPlatform ? LibraryNameOf(platform) : u""});
}

void TPMDelphiOptions::Describe(ClassBuilder<TPMDelphiOptions>& c) {
  using T = TPMDelphiOptions;
  c.Base<TPMOptionsObject>().Title(u"Embarcadero Delphi").StoredAs(u"BorlandDelphi");
  c.Published(u"UseRegForLibraryPath", &T::UseRegForLibraryPath);
  for (size_t i = 0; i < VersionCount; i++) {
    const auto version = TCompilerVersion(i);
    // The version is captured by value, since the accessors are called long after the loop has
    // ended.
    if (const Text name = EnvironmentOptionOf(version); !name.empty())
      c.Computed<bool>(name, [=](const T& t) { return t.GetReadEnvironmentVars(version); },
                       [=](T& t, bool value) { t.SetReadEnvironmentVars(version, value); });
  }
  c.Published(u"DefaultCodePage", &T::DefaultCodePage);
  c.Published(u"DefaultLocale", &T::DefaultLocale);
  c.Published(u"DefaultCompilerVersion", &T::DefaultCompilerVersion).NotStored();  // but by its name, see below
  c.Published(u"ResCompiler", &T::ResourceCompilerLocation);
  // Both names lead to the same field, but only "ResCompiler" is published.
  c.Public(u"ResourceCompilerLocation", &T::ResourceCompilerLocation);
  ForEachLibraryPath([&](TCompilerVersion version, TPlatform platform) {
    c.Computed<Text>(LibraryPathOptionOf(version, platform),
                     [=](const T& t) { return t.GetLibraryPath(version, platform); },
                     [=](T& t, const Text& value) { t.SetLibraryPath(version, platform, value); })
        .NotStored();  // but those that are set, see below
  });
  c.Method(u"GetReadEnvironmentVars", &T::GetReadEnvironmentVars);
  c.Method(u"SetReadEnvironmentVars", &T::SetReadEnvironmentVars);
  c.Help({u"DefaultCompilerVersion=The DelphiVersion of new actions, such as Delphi11",
          u"D7LibraryPath=Where the units of Delphi 7 are, when UseRegForLibraryPath is False. The others are "
          u"called D2007LibraryPath, and from XE2 on by the platform, too: D11LibraryPathLinux64"});
}

void TPMDelphiOptions::AfterConstruction() {
  TPMOptionsObject::AfterConstruction();
  // This is only a starting value, and is empty when no such compiler is found.
  ResourceCompilerLocation = FindMicrosoftResourceCompiler();
}

void TPMDelphiOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  ForEachLibraryPath([&](TCompilerVersion version, TPlatform platform) {
    const Text name = LibraryPathOptionOf(version, platform);
    // The platform is the first index, although the functions take the version first.
    std::optional<Text>& path = FLibraryPaths[size_t(platform)][size_t(version)];
    // A missing value and an empty one differ: the first falls back to the registry, while the
    // second is a path set to nothing.
    path = reader.ValueExists(name) ? std::optional(reader.ReadString(name, {})) : std::nullopt;
  });
  const Text name = reader.ReadString(u"DefaultCompilerVersion", u"Delphi10Tokyo");
  const auto known = EnumInfo::Of<TCompilerVersion>().Find(name);
  // Without a stored value the default text gives Delphi10Tokyo, as does an unknown name. An empty
  // stored name gives DelphiXE8.
  DefaultCompilerVersion = known ? TCompilerVersion(*known) : name.empty() ? DelphiXE8 : Delphi10Tokyo;
}

void TPMDelphiOptions::SaveOptions(TPMOptionsStore& writer) const {
  TPMOptionsObject::SaveOptions(writer);
  ForEachLibraryPath([&](TCompilerVersion version, TPlatform platform) {
    const bool isSet = FLibraryPaths[size_t(platform)][size_t(version)].has_value();
    // While the registry is in use, only paths that were set are written. Otherwise all are,
    // including those just read from the registry, which count as set after the next load and no
    // longer follow it.
    if (isSet || !UseRegForLibraryPath)
      writer.WriteString(LibraryPathOptionOf(version, platform), GetLibraryPath(version, platform));
  });
  writer.WriteString(u"DefaultCompilerVersion",
                     EnumInfo::Of<TCompilerVersion>().NameOf(int64_t(DefaultCompilerVersion)));
}

static void CheckLibraryPath(TCompilerVersion version, TPlatform platform) {
  // Win32 passes for every version. For the other platforms the pair must have a library path, or
  // this raises.
  if (platform != TPlatform::Win32 && !HasLibraryPath(version, platform))
    throw EArgumentOutOfRangeException(
        Concat({u"Invalid compiler version for ", LibraryNameOf(platform), u" library path"}));
}

Text TPMDelphiOptions::GetLibraryPath(TCompilerVersion version, TPlatform platform) const {
  CheckLibraryPath(version, platform);
  const std::optional<Text>& own = FLibraryPaths.at(size_t(platform)).at(size_t(version));
  // UseRegForLibraryPath plays no part here: a path that was set wins even while that option is
  // on. GetDelphiLibraryPath is what heeds it.
  return own ? *own : GetLibraryPathFromRegistry(version, platform);
}

void TPMDelphiOptions::SetLibraryPath(TCompilerVersion version, TPlatform platform, const Text& path) {
  // Without this check, saving a page would turn each path shown from the registry into one that
  // was set, and later changes in the registry would go unnoticed.
  if (path == GetLibraryPath(version, platform)) return;  // pages give back all that they have shown
  FLibraryPaths.at(size_t(platform)).at(size_t(version)) = path;
}

void RegisterDelphiOptions() {
  OptionsService()->RegisterOption<TPMDelphiOptions>(
      {.Category = u"Compilers",
       .OptionType = TPMOptionType::ktUser,
       .ScriptNames = {u"Delphi", u"Borland Delphi", u"Embarcadero Delphi"},
       .Icon = u"DELPHI"});
}

Text GetDelphiLibraryPath(TCompilerVersion version, TPlatform platform) {
  const auto options = DelphiOptions();
  if (options->UseRegForLibraryPath) return GetLibraryPathFromRegistry(version, platform);
  // Versions before XE2 have one path for all platforms, kept under Win32.
  if (version < DelphiXE2) platform = TPlatform::Win32;
  // A pair that isn't stored, such as Delphi12 with OSX32, gives an empty path here and doesn't
  // reach the check that may raise.
  return IsStoredLibraryPath(version, platform) ? options->GetLibraryPath(version, platform) : Text();
}

}  // namespace Orvane::Delphi
