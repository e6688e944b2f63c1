/*
 * Builds the project page: the project file and its commands, the compiler target, the choice of
 * which settings come from the project, and the package options. Rules work out which controls are
 * enabled from what is shown, while change handlers correct values that no longer fit, such as a
 * platform that the new version lacks. Version, platform and the settings check boxes are also
 * passed on to other pages, whose own rules depend on them. The file work itself is left to the
 * functions of ProjectCommands.
 */
#include "Forms/PropertyPage.h"
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/ProjectCommands.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Pages/ShownValues.h"
#include "PlugIns/DelphiPackage/Settings/CompilerChoices.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::Delphi {

using enum TCompilerVersion;

namespace {

void AddProject(PageBuilder& p) {
  TPropertyPage& page = p.Page();
  TControl& project = p.Edit(u"ProjectFile");
  project.Hint = u"Project File";
  project.ButtonClick = [&] { ChooseProject(page); };
  // Runs for typed text too, which is why UseChosenProject gives up quietly while no such file
  // exists.
  p.WhenChanged(project, [&] { UseChosenProject(page); });

  p.Section(u"From Project File ...");
  TControl& load = p.Add(TControlKind::Button, u"Load Project Settings");
  load.ButtonClick = [&] { LoadProjectSettings(page); };
  TControl& regenerate = p.Add(TControlKind::Button, u"Regenerate Manifest File");
  regenerate.ButtonClick = [&] { RegenerateManifest(page); };
  // Both commands need more than a project name: they stay disabled until a settings file is found
  // for the shown project and version.
  p.Rule([&] { load.IsEnabled = regenerate.IsEnabled = !FindSettingsFile(page).empty(); });
}

// ---- The target ----

std::vector<Text> PlatformsOf(TCompilerVersion version) {
  std::vector<Text> names;
  for (TPlatform platform : CompilerOf(version).Platforms) names.push_back(PlatformToString(platform));
  return names;
}

// An action may have a platform that its version doesn't know: then none is shown, and the action keeps it.
TControl& AddPlatform(PageBuilder& p) {
  TControl& control = p.Add(TControlKind::List, u"Platform :");
  p.Bind(
      u"Platform", control,
      [&](TPMAction& action) {
        const auto& compiler = dynamic_cast<TDelphiCompilerAction&>(action);
        control.SetItems(PlatformsOf(compiler.GetDelphiVersion()));
        control.SetText(PlatformToString(compiler.GetPlatform()));
      },
      [&](TPMAction& action) {
        // A name that isn't a platform, as when none is shown, writes nothing back.
        if (const auto platform = EnumInfo::Of<TPlatform>().Find(control.GetText()))
          dynamic_cast<TDelphiCompilerAction&>(action).SetPlatform(TPlatform(*platform));
      });
  return control;
}

// For a version changed by the user, unlike the reading above: a platform that the new version
// also has stays chosen, and otherwise the index of -1 is raised to 0, the first in its list. The
// current text is looked up before the items are replaced.
void ShowPlatforms(TControl& control, TCompilerVersion version) {
  std::vector<Text> platforms = PlatformsOf(version);
  const int32_t index = IndexOfText(platforms, control.GetText());
  control.SetItems(std::move(platforms));
  control.SetItemIndex(std::max(index, 0));
}

void AddTarget(PageBuilder& p) {
  TPropertyPage& page = p.Page();
  p.Section(u"Compiler version");
  TControl& version = p.NumberChoice(u"DelphiVersion", DelphiChoices());
  TControl& platform = AddPlatform(p);
  TControl& configuration = p.Combo(u"ConfigName", {u"Debug", u"Release"}, u"Project config :");
  // Waits until the stored configuration name is in the control; the reading mode then fills the
  // list without replacing that name or telling errors.
  p.AfterReading([&] { ShowConfigurations(page, true); });
  TControl& workAround = p.Check(u"WorkAroundD5Bug", u"Work around Delphi 5 compiler bug");
  TControl& eurekaLog = p.Check(u"UseEurekaLogCompiler", u"Use EurekaLog compiler (ecc32.exe)");
  TControl& fastDCC = p.Check(u"UseFastDCCCompiler", u"Use Fixpack/FastDCC compiler");
  TControl& use64Bit = p.Check(u"Use64bitCompiler", u"Use 64 bit command line compiler");
  // Disables but changes no values; clearing what a new version can't have is left to the handler
  // below.
  p.Rule([&] {
    const TCompilerVersion shown = ShownTarget(page).Version;
    platform.IsEnabled = shown >= DelphiXE2;
    configuration.IsEnabled = shown >= Delphi2007;
    workAround.IsEnabled = shown == Delphi5;
    fastDCC.IsEnabled = shown >= Delphi2009;
    use64Bit.IsEnabled = shown >= Delphi12;
  });

  // ShowConfigurations is called again here because an earlier version may have made it return
  // without listing anything.
  p.WhenChanged(version, [&] {
    const TCompilerVersion shown = ShownTarget(page).Version;
    ShowPlatforms(platform, shown);
    if (shown < Delphi2009) fastDCC.SetChecked(false);
    ShowConfigurations(page);
  });
  FollowedByOtherPages(p, version);
  FollowedByOtherPages(p, platform);
  // The two compilers exclude each other, though both may be off. Ticking one clears the other,
  // whose handler then finds its box unticked and does nothing, so the pair can't call each other
  // endlessly.
  p.WhenChanged(eurekaLog, [&] {
    if (eurekaLog.GetChecked()) fastDCC.SetChecked(false);
  });
  p.WhenChanged(fastDCC, [&] {
    if (fastDCC.GetChecked()) eurekaLog.SetChecked(false);
  });
  // An empty text means that the page is valid. Versions before Delphi 2007 pass with any name,
  // since the field is disabled for them.
  p.Validate([&] {
    if (ShownTarget(page).Version < Delphi2007) return Text();
    const TextView name = Trim(configuration.GetText());
    if (name.empty()) return Text(u"Project Config cannot be blank!");
    // Looks at the text as typed, not expanded, so "My%CONFIG%" is refused while other variables
    // are allowed.
    if (name.find(u"%CONFIG%") == TextView::npos) return Text();
    return Text(u"Config Name cannot contain %CONFIG% as it would cause recursion, CONFIG is a reserved variable "
                u"name in the Delphi Action");
  });
}

// ---- What the project says ----

void AddSettingsSources(PageBuilder& p) {
  p.Section({});
  TControl& all = p.Add(TControlKind::Check, u"Load settings from project File :");
  // The braces are evaluated from left to right, so the boxes are added in the order written here.
  const std::vector<TControl*> groups = {
      &AddSettingsSource(p, TPMUseProjectSetting::usPackages, u"Packages"),
      &AddSettingsSource(p, TPMUseProjectSetting::usCompiler, u"Compiler"),
      &AddSettingsSource(p, TPMUseProjectSetting::usLinker, u"Linker"),
      &AddSettingsSource(p, TPMUseProjectSetting::usDirectories, u"Directories"),
      &AddSettingsSource(p, TPMUseProjectSetting::usVersionInfo, u"Version Info")};
  // Relies on Version Info being the last of the groups; a new group has to go before it.
  TControl& version = *groups.back();
  // This box has no property of its own. It is ticked after reading if at least one group is,
  // since the rule below would otherwise lock groups that are in use.
  p.AfterReading([&all, groups] { all.SetChecked(std::ranges::any_of(groups, &TControl::GetChecked)); });
  TControl& updateProject = p.Check(u"UpdateDofFile", u"Update project settings file with VersionInfo");
  TControl& regenerate = p.Check(u"RegenerateResource", u"Regenerate resource");
  regenerate.Hint = u"Regenerate the resource file before each Build.";

  // The vector is local and the rule runs after this function has returned, so it is captured by
  // copy; the controls it points to belong to the page.
  p.Rule([&, groups] {
    for (TControl* group : groups) group->IsEnabled = all.GetChecked();
    updateProject.IsEnabled = version.GetChecked();
    regenerate.IsEnabled = !version.GetChecked();
  });
  // Unticking clears the groups, so that none stays in force behind a disabled box. Ticking merely
  // unlocks them and chooses none.
  p.WhenChanged(all, [&all, groups] {
    for (TControl* group : groups)
      if (!all.GetChecked()) group->SetChecked(false);
  });
  // With version information from the project, regenerating is ticked and the rule above locks it.
  // Without it, regenerating keeps its tick but can be changed, and updating the project file is
  // switched off.
  p.WhenChanged(version, [&] {
    if (version.GetChecked())
      regenerate.SetChecked(true);
    else
      updateProject.SetChecked(false);
  });
  // Other pages ask IsFromProject about these boxes, so they have to follow each change.
  for (const TControl* group : groups) FollowedByOtherPages(p, *group);
  FollowedByOtherPages(p, updateProject);
}

// ---- Packages ----

void AddPackage(TControl& packages) {
  // Adds the bare name of the chosen file to the list: "rtl;vcl" and C:\Lib\dbrtl.dcp give
  // "rtl;vcl;dbrtl". A name that is already listed changes nothing, and an empty list gets no
  // leading semicolon.
  const TPathDialog dialog{.Ask = TPathDialog::Kind::OpenFile,
                           .Title = u"Select Project File",
                           .Filter = u"Compiled Package (*.dcp)|*.dcp"};
  const auto chosen = SelectPath(dialog);
  if (!chosen) return;
  const Text name = Path::ChangeExtension(Path::Name(*chosen), {}), &present = packages.GetText();
  if (IndexOfText(Split(present, u';'), name) >= 0) return;
  packages.SetText(present.empty() ? name : Concat({present, u";", name}));
}

void AddPackages(PageBuilder& p) {
  TPropertyPage& page = p.Page();
  TControl& update = p.Check(u"UpdatePackageSource", u"Update package source");
  TControl& use = p.Check(u"UsePackages", u"Build with runtime packages");
  TControl& packages = p.Edit(u"Packages");
  packages.ButtonClick = [&] { AddPackage(packages); };
  p.Rule([&] {
    // The box that AddSettingsSource has bound under the name of its group.
    const bool areFromProject = page.Find(u"usPackages").GetChecked();
    // Only a package has a source with a list of packages to update, so the extension decides.
    update.IsEnabled = SameText(Path::Extension(page.Find(u"ProjectFile").GetText()), u".dpk");
    use.IsEnabled = !areFromProject;
    packages.IsEnabled = !areFromProject && use.GetChecked();
  });
}

}  // namespace

void ProjectPage(PageBuilder& p) {
  p.Name(u"Project");
  AddProject(p);
  p.FileEdit(u"IconFile", u"Select Icon", u"Icon Files (*.ico)|*.ico").Caption = u"Icon file :";
  AddTarget(p);
  AddSettingsSources(p);
  p.Check(u"BuildAll", u"Build all");
  AddPackages(p);
  TControl& startingDir = p.FolderEdit(u"StartingDir", u"Select Starting Directory");
  startingDir.Caption = u"Starting dir :";
  startingDir.Hint = u"Starting Directory";
  p.Edit(u"ExtraCommandline", u"Extra command line options :").Hint = u"Extra Command Line Options";
  // A .bdsproj can still get here by typing, or by answering No when ChooseProject offers the
  // source in its place.
  p.Validate([&page = p.Page()] {
    const bool isSettings = SameText(Path::Extension(page.Find(u"ProjectFile").GetText()), u".bdsproj");
    return isSettings ? Text(u"You need to supply the path to the .dpr file (not the .bdsproj)") : Text();
  });
}

}  // namespace Orvane::Delphi
