#include "Core/ProjectObjects/PropertySetService.h"
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/ProjectObjects/VersionPropertySets.h"
#include "Core/Utils/Strings/NamedValue.h"
#include "Forms/TextRows.h"
#include "PlugIns/DelphiPackage/Pages/CompilerPages.h"
#include "PlugIns/DelphiPackage/Pages/SettingsSource.h"
#include "PlugIns/DelphiPackage/Resources/Locales.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::Delphi {
namespace {

using TControls = std::vector<TControl*>;

void Enable(const TControls& controls, bool isEnabled) {
  for (TControl* control : controls) control->IsEnabled = isEnabled;
}

Ref<TPMPropertySetList> VersionPropertySets(const TPMAction& action) {
  return Make<TPMPropertySetList>(ObjectsOf(action), GetWin32PropertySetsStrs());
}

std::vector<Text> NamesOfVersionPropertySets(TPMAction& action) {
  const auto sets = VersionPropertySets(action);
  std::vector<Text> names;
  for (auto& set : *sets) names.push_back(set->GetName());
  return names;
}

std::vector<TGridRow> KeyRows(const std::vector<Text>& lines) {
  std::vector<TGridRow> rows;
  for (const Text& line : lines) {
    const TNamedValue value(line);
    rows.push_back({value.Name, value.Value});
  }
  return rows;
}

// Gives the controls that change the keys.
TControls AddKeys(PageBuilder& p) {
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{u"Key"}, {u"Value"}};
  p.Bind(
      u"VersionInfoKeys", grid,
      [&grid](TPMAction& action) { grid.SetRows(KeyRows(LinesOf(action, u"VersionInfoKeys"))); },
      [&grid](TPMAction& action) {
        std::vector<Text> lines;
        for (const TGridRow& row : grid.GetRows())
          if (!row[0].empty()) lines.push_back(Concat({row[0], u"=", row[1]}));
        SetLines(action, u"VersionInfoKeys", lines);
      });
  TControl& add = p.Add(TControlKind::Button, u"Add");
  add.ButtonClick = [&grid] {
    auto rows = grid.GetRows();
    rows.emplace_back(2);
    grid.SetRows(rows);
  };
  TControl& remove = p.Add(TControlKind::Button, u"Delete");
  remove.ButtonClick = [&grid] { DeleteSelectedRows(grid); };
  return {&grid, &add, &remove};
}

// What isn't a number becomes the usual one.
TControl& AddCodePage(PageBuilder& p) {
  TControl& control = p.Add(TControlKind::Edit, u"Code Page :");
  const auto property = [](TPMAction& action) { return &action.GetClass().PropertyNamed(u"CodePage"); };
  p.Bind(
      u"CodePage", control,
      [=, &control](TPMAction& action) { control.SetText(property(action)->GetText(action)); },
      [=, &control](TPMAction& action) {
        property(action)->SetText(action, IntToText(TryInt32(Trim(control.GetText())).value_or(1252)));
      });
  return control;
}

void ShowFileVersion(const TControls& numbers, TControl& grid) {
  std::vector<Text> parts;
  for (const TControl* number : numbers) parts.push_back(number->GetText());
  const auto& rows = grid.GetRows();
  const auto row = std::ranges::find_if(rows, [](const TGridRow& each) { return each[0] == u"FileVersion"; });
  if (row != rows.end()) grid.SetCell(size_t(row - rows.begin()), 1, Join(parts, u"."));
}

}  // namespace

void VersionInfoPage(PageBuilder& p) {
  p.Name(u"Version Info");
  const TSettingsOfProject settings(p, TPMUseProjectSetting::usVersionInfo);
  TControl& include = p.Check(u"IncludeVerInfo", u"Include &version information in project");

  p.Section(u"Module version number ");
  const TControls numbers = {&p.Spin(u"MajorVersion", 0, 65535, u"&Major version"),
                             &p.Spin(u"MinorVersion", 0, 65535, u"Mi&nor version"),
                             &p.Spin(u"ReleaseVersion", 0, 65535, u"&Release"),
                             &p.Spin(u"BuildVersion", 0, 65535, u"&Build")};
  TControl& increment = p.Check(u"AutoIncBuild", u"&Auto-increment build number");
  TControl& fromProject = p.Check(u"UseVersionFromDOF", u"Use version numbers from project settings file");

  p.Section(u"Module attributes");
  TControls details = {&p.Check(u"IsDebug", u"&Debug build"), &p.Check(u"IsPreRelease", u"Pre-r&elease "),
                       &p.Check(u"IsSpecial", u"&Special build"), &p.Check(u"IsPrivate", u"&Private build"),
                       &p.Check(u"IsDLL", u"D&LL")};

  p.Section(u"Language");
  details.push_back(&AddLocaleChoice(p, u"Locale", u"Locale &ID:"));
  details.push_back(&AddCodePage(p));

  p.Section(u"Version information");
  const TControls keys = AddKeys(p);
  TControl& updateFile = p.Check(u"AutoUpdateFileVersion", u"Auto-update FileVersion string");
  TControl& updateProduct = p.Check(u"AutoUpdateProductVersion", u"Auto-update ProductVersion string");
  details.insert(details.end(), keys.begin(), keys.end());
  details.push_back(&p.Check(u"LinkProductVersionToFileVersion", u"Link ProductVersion to FileVersion"));
  details.push_back(&p.Check(u"IncludeCompileDate", u"Include compile date in version info"));
  TControl& updateProject = p.Check(u"UpdateDofFile", u"Update project settings file with VersionInfo");
  TControl& updateKeys = p.Check(u"UpdateVersionInfoKeys", u"Update VersionInfo keys setting");
  TControl& useSet = p.Check(u"UsePropertySet", u"Use property set for version info");
  TControl& sets = p.NameList(u"VersionInfoPropertySetName", {}, &NamesOfVersionPropertySets);

  // The project page says it while the version is taken from the project.
  p.Rule([&, &page = p.Page()] {
    const TControl* chosen = page.FindOnOtherPage(u"UpdateDofFile");
    if (chosen && IsFromProject(page, TPMUseProjectSetting::usVersionInfo))
      updateProject.SetChecked(chosen->GetChecked());
  });
  const auto findSet = [&sets, &page = p.Page()] {
    return VersionPropertySets(*page.GetAction())->FindByName(sets.GetText());
  };
  // A property set takes the place of the numbers, and one kind of set that of everything else.
  p.Rule([=, &include, &increment, &fromProject, &updateFile, &updateProduct, &updateProject, &updateKeys, &useSet,
          &sets] {
    const auto set = useSet.GetChecked() ? findSet() : nullptr;
    const bool hasSet = bool(set), hasAll = set && set->TypeName() == u"Win32 Version Info";
    const bool isIncluded = include.GetChecked();
    Enable(numbers, isIncluded && !hasSet && !fromProject.GetChecked());
    Enable(details, isIncluded && !hasAll);
    Enable({&updateFile, &updateProduct}, isIncluded && !hasAll && !fromProject.GetChecked());
    Enable({&updateProject, &useSet, &sets}, isIncluded);
    increment.IsEnabled = isIncluded && !useSet.GetChecked();
    fromProject.IsEnabled = isIncluded && !hasSet;
    updateKeys.IsEnabled = isIncluded && updateProject.GetChecked();
  });

  const auto showFileVersion = [numbers, grid = keys.front(), &updateFile] {
    if (updateFile.GetChecked()) ShowFileVersion(numbers, *grid);
  };
  for (const TControl* number : numbers) p.WhenChanged(*number, showFileVersion);
  p.WhenChanged(updateFile, showFileVersion);
  p.WhenChanged(fromProject, [&] {
    if (!fromProject.GetChecked()) return;
    updateFile.SetChecked(true);
    updateProduct.SetChecked(true);
  });
  const auto useChosenSet = [&, findSet] {
    if (!useSet.GetChecked()) return;
    if (sets.GetText().empty() && sets.GetItems().size() > 1) sets.SetItemIndex(1);  // behind the empty one
    if (!findSet()) return;
    increment.SetChecked(false);
    fromProject.SetChecked(false);
  };
  p.WhenChanged(useSet, useChosenSet);
  p.WhenChanged(sets, useChosenSet);
}

}  // namespace Orvane::Delphi
