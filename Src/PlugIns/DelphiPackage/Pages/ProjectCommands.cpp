/*
 * Carries out the commands of the project page: choosing a project, taking over its icon,
 * configurations, settings and manifest, and writing a new manifest file. Paths are expanded
 * before files are touched, while the icon and folder fields are filled from the unexpanded text,
 * so that variables survive in them. Choosing a project changes single controls; loading settings
 * and regenerating the manifest change an action through ChangeShownValues. Exceptions from
 * reading icons, settings and manifests become messages instead of leaving the command.
 */
#include "PlugIns/DelphiPackage/Pages/ProjectCommands.h"

#include "Forms/Dialog.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"
#include "PlugIns/DelphiPackage/Projects/ProjectConfigurations.h"
#include "PlugIns/DelphiPackage/Projects/ProjectVersion.h"
#include "PlugIns/DelphiPackage/Resources/ResourceFile.h"
#include "Runtime/Encoding.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"
#include "Runtime/Registry.h"

namespace Orvane::Delphi {

using FileSystem::FileExists;
using enum TCompilerVersion;

namespace {

// Without an action there is nothing that could expand variables, so the text is returned as it
// stands.
Text Expanded(const TPropertyPage& page, const Text& text) {
  return page.GetAction() ? page.GetAction()->ExpandExpression(text, false) : text;
}
Text ShownAndExpanded(const TPropertyPage& page, TextView property) {
  return Expanded(page, page.Find(property).GetText());
}

template <class Work>
void TellErrors(TextView what, Work work) {
  try {
    work();
  } catch (const std::exception& error) {
    Tell(Concat({what, MessageOf(error)}));
  }
}

// ---- Choosing a project ----

// Users easily choose the settings file in place of the source beside it, but only the source can be built.
Text SourceOf(const Text& chosen) {
  const Text extension = UpperAscii(Path::Extension(chosen));
  if (extension != u".DPROJ" && extension != u".BDSPROJ" && extension != u".DOF") return chosen;
  // The first source that exists settles the matter, .dpr before .dpk: after a No the settings
  // file stays chosen and the other extension isn't tried.
  for (TextView source : {u".dpr", u".dpk"}) {
    const Text file = Path::ChangeExtension(chosen, source);
    if (!FileExists(file)) continue;
    const TAnswer answer =
        Ask(u"Confirm",
            Concat({u"You have selected a project configuration file (", extension,
                    u"), which cannot be built. \r\n\r\nDo you want to automatically select ", file, u"?"}));
    return answer == TAnswer::Yes ? file : chosen;
  }
  Tell(u"You have selected a project configuration file, which cannot be built.\r\n\r\n"
       u"No matching package or project file (.dpr or .dpk) was found to automatically substitute.");
  return chosen;
}

// ---- Its icon ----

// Builds write the resource file anew, and so the one that the IDE has made is kept.
Text KeptResources(const Text& project) {
  const Text kept = Path::ChangeExtension(project, u".rsb"),
             resources = Path::ChangeExtension(project, u".res");
  // Copied once: when there is an .rsb already, it is used as it is, even if the .res has changed
  // since. With neither file the result is empty.
  if (!FileExists(kept) && FileExists(resources)) FileSystem::Copy(resources, kept);
  return FileExists(kept) ? kept : Text();
}

// Makes sure that mainicon.ico lies beside the project, extracting it from the kept resources if
// need be, and shows its path. Without resources the icon field is left alone; with resources that
// have no MAINICON it is cleared.
void TakeIcon(TPropertyPage& page, const Text& project) {
  constexpr TextView name = u"mainicon.ico";
  const Text resources = KeptResources(project), file = Path::Folder(project).append(name);
  if (resources.empty()) return;
  // An icon file that is already there is used without a look into the resources, so one that the
  // user has replaced isn't overwritten.
  if (!FileExists(file)) {
    const auto icon = FindIcon(LoadResourceFile(resources), u"MAINICON");
    if (!icon) return page.Find(u"IconFile").SetText({});
    FileSystem::Save(file, *icon);
  }
  // Built from the text in the page rather than from the expanded path: "%Src%\App.dpr" gives
  // "%Src%\mainicon.ico", which still follows the variable.
  page.Find(u"IconFile").SetText(Path::Folder(page.Find(u"ProjectFile").GetText()).append(name));
}

// ---- Its manifest ----

Text ManifestFileOf(TextView project) { return Path::ChangeExtension(project, {}) + u"Manifest.xml"; }

// Ends each line with CR LF, whatever breaks the resource had, and puts the UTF-8 byte order mark
// in front.
void SaveManifest(const Text& file, const Text& manifest) {
  Text lines;
  for (TextView line : SplitLines(manifest)) lines.append(line).append(CrLf);
  FileSystem::Save(file, Bytes(TEncoding::Utf8().Preamble()) + ToUtf8(lines));
}

// Takes the manifest beside the project, or the one in its resources.
void TakeManifest(const Text& project, TDelphiCompilerAction& shown) {
  // A manifest that the action names already is kept, and its include flag isn't touched either.
  if (!shown.ManifestFile.empty()) return;
  const Text file = ManifestFileOf(project), resources = Path::ChangeExtension(project, u".res");
  if (!FileExists(file)) {
    const auto manifest = FileExists(resources) ? FindManifest(LoadResourceFile(resources)) : std::nullopt;
    if (!manifest) return;
    // Written beside the project, so that the next call finds the file and needn't read the
    // resources: for App.dpr it is AppManifest.xml.
    SaveManifest(file, *manifest);
  }
  shown.ManifestFile = file;
  shown.IncludeManifest = true;
}

// Loads into fresh options and attaches them last. If loading throws, nothing in the shown action
// has changed yet; otherwise the two library values copied below are all that is carried over from
// the old options.
void TakeSettings(const Text& project, const TBuildTarget& target, TDelphiCompilerAction& shown) {
  const auto options = Make<TDelphiCompilerOptions>();
  LoadSettings(project, AllProjectSettings, target, *options);
  options->LibraryPath = shown.GetOptions()->LibraryPath;  // which is the IDE's, not the project's
  options->AlwaysUseDelphiLibraryPath = shown.GetOptions()->AlwaysUseDelphiLibraryPath;
  if (target.Version >= DelphiXE2) shown.IconFile = options->ProjectIcon;
  shown.AddChildObject(options);
}

}  // namespace

void ChooseProject(TPropertyPage& page) {
  const TRegistryKey key(TRegistryRoot::HKEY_CURRENT_USER,
                         u"\\Software\\Orvane\\Pellmar\\8.0\\Options\\BorlandDelphi");
  const TPathDialog dialog{
      .Ask = TPathDialog::Kind::OpenFile,
      .Title = u"Select Project File",
      .Filter = u"Delphi Project Files (*.dpr)|*.dpr|Delphi Package Files (*.dpk)|*.dpk|"
                u"Delphi Unit Files (*.pas)|*.pas|Delphi Packages and Projects (*.dpk, *.dpr)|*.dpk;*.dpr|"
                u"All Delphi Files|*.dpk;*.dpr;*.pas",
      .Path = StartOfBrowsing(page.GetAction(), page.Find(u"ProjectFile").GetText()),
      .FilterIndex = int32_t(key.ReadNumber(u"ProjectFilter", 4)),
      .FilterChanged = [key](int32_t index) { key.Write(u"ProjectFilter", uint32_t(index)); }};
  const auto chosen = SelectPath(dialog);
  if (!chosen) return;
  const Text project = SourceOf(*chosen);
  page.Find(u"ProjectFile").SetText(project);
  // Replaces the folder of the previous project, whereas UseChosenProject fills this field only
  // when it is empty.
  page.Find(u"StartingDir").SetText(Path::Folder(project));
}

void UseChosenProject(TPropertyPage& page) {
  const Text project = ShownAndExpanded(page, u"ProjectFile"),
             extension = LowerAscii(Path::Extension(project));
  if (!FileExists(project)) return;  // its name is still being typed
  TControl& startingDir = page.Find(u"StartingDir");
  if (startingDir.GetText().empty()) startingDir.SetText(Path::Folder(page.Find(u"ProjectFile").GetText()));
  ShowConfigurations(page);
  // A package gets no icon, so one left from an earlier project is cleared. Other extensions, such
  // as .pas, leave the field alone.
  if (extension == u".dpk") page.Find(u"IconFile").SetText({});
  if (extension == u".dpr")
    TellErrors(u"Unable to load MAINICON resource : ", [&] { TakeIcon(page, project); });
}

void ShowConfigurations(TPropertyPage& page, bool isReading) {
  const Text file = FindSettingsFile(page);
  const TCompilerVersion version = ShownTarget(page).Version;
  if (file.empty() || version < Delphi2007) return;  // what is shown counts again with a later one
  std::vector<Text> names;
  try {
    names = LoadProjectConfigurations(file, version);
  } catch (const std::exception& error) {
    // The list and the shown name stay as they were when the configurations can't be read.
    if (!isReading) Tell(u"Error loading project configuration list : " + MessageOf(error));
    return;
  }
  // A settings file that names no configurations is given the two usual ones.
  if (names.empty()) names = {u"Debug", u"Release"};
  TControl& control = page.Find(u"ConfigName");
  const Text shown = control.GetText();  // may be a variable that has one of the names
  // The comparison uses the expanded text, but the text itself is put back: "%Cfg%" that stands
  // for "Debug" stays "%Cfg%". With the names Debug and Staging, a shown "Release" isn't found and
  // there is no Release to fall back on, so the field becomes blank.
  const bool stays = isReading || IndexOfText(names, Expanded(page, shown)) >= 0;
  const Text other = IndexOfText(names, u"Release") >= 0 ? u"Release" : u"";
  // The names are moved away here, so look-ups in them have to come before this line.
  control.SetItems(std::move(names));
  control.SetText(stays ? shown : other);
}

// The compiler version takes part in the search, so the answer may change with the version alone,
// while the project stays the same.
Text FindSettingsFile(TPropertyPage& page) {
  const Text project = ShownAndExpanded(page, u"ProjectFile");
  const Text file = project.empty() ? Text() : SettingsFileOf(project, ShownTarget(page).Version);
  return FileExists(file) ? file : Text();
}

void LoadProjectSettings(TPropertyPage& page) {
  if (Ask(u"Warning",
          u"Note: This will override any settings you have made in Pellmar with the values from the "
          u"project's Settings File. \r\n\r\nContinue?") != TAnswer::Yes)
    return;
  const auto [version, platform] = ShownTarget(page);
  const TBuildTarget target{version, ShownAndExpanded(page, u"ConfigName"), platform};
  // From Delphi 2007 on the settings are loaded by configuration, so a blank one stops here; with
  // earlier versions it may be blank.
  if (version >= Delphi2007 && target.Configuration.empty())
    return Tell(u"Config is blank, unable to load settings!");
  const Text project = ShownAndExpanded(page, u"ProjectFile");
  TellErrors({}, [&] {
    ChangeShownValues(page, [&](TDelphiCompilerAction& shown) {
      TakeSettings(project, target, shown);
      LoadVersionInfo(project, target, TVersionParts::All, shown.GetVersionInfo());
      // Caught on its own, so that trouble with the manifest doesn't break off a change that has
      // already taken the settings and the version information.
      TellErrors(u"Unable to take the manifest : ", [&] { TakeManifest(project, shown); });
    });
  });
}

// Takes the manifest from the project's .res file and writes it to the file that the action names,
// or beside the project if it names none. The checks come before ChangeShownValues, so a refusal
// leaves both the page and the old manifest file untouched.
void RegenerateManifest(TPropertyPage& page) {
  if (Ask(u"Warning",
          u"Note: This will override any manifest file settings you have made in Pellmar with the values "
          u"from the project's Settings File. \r\nThe old manifest file will be taged with a .bak and a "
          u"new one created.\r\n\r\nContinue?") != TAnswer::Yes)
    return;
  const auto refuse = [](TextView why, const Text& file) {
    Tell(Concat({why, u" Unable to create manifest file. \r\n[", file, u"]"}));
  };
  const Text project = ShownAndExpanded(page, u"ProjectFile"),
             resources = Path::ChangeExtension(project, u".res");
  if (!FileExists(project)) return refuse(u"The projects file does not exist.", project);
  if (!FileExists(resources)) return refuse(u"The projects res file does not exist.", resources);
  TellErrors({}, [&] {
    const auto manifest = FindManifest(LoadResourceFile(resources));
    if (!manifest)
      return refuse(u"The projects res file does not contain any manifest information.", resources);
    ChangeShownValues(page, [&](TDelphiCompilerAction& shown) {
      if (shown.ManifestFile.empty()) shown.ManifestFile = ManifestFileOf(project);
      // Files are handled by the expanded path, while the action keeps the path with its
      // variables.
      const Text file = Expanded(page, shown.ManifestFile);
      // Must come before SaveManifest, which writes to the same path; App.xml is kept as
      // App.xml.bak.
      if (FileExists(file)) FileSystem::Copy(file, file + u".bak");
      SaveManifest(file, *manifest);
      shown.IncludeManifest = true;
    });
  });
}

}  // namespace Orvane::Delphi
