#include "PlugIns/DotNetFrameWork/Obfuscation/EntryList.h"
#include "PlugIns/DotNetFrameWork/Obfuscation/XenoCode.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>

namespace Orvane::DotNet {
namespace {

// By version: what its dialogs offer besides all files. The latest offers nothing else.
struct TXenoCodeFiles {
  TextView Configurations, Maps;
};
constexpr TXenoCodeFiles XenoCodeFiles[] = {
    {u"XenoCode Configurations (*.xcConfig)|*.xcConfig|All files|*.*",
     u"XenoCode Map Files (*.map)|*.map|All files|*.*"},
    {u"XenoCode Configurations (*.xcproj)|*.xcproj|All files|*.*",
     u"XenoCode Map Files (*.xcmap)|*.xcmap|All files|*.*"},
    {u"XenoCode Project (*.postbuild)|*.postbuild|All files|*.*",
     u"XenoCode Map Files (*.xcmap)|*.xcmap|All files|*.*"},
    {u"XenoCode Project (*.postbuild)|*.postbuild|All files|*.*",
     u"XenoCode Map Files (*.xcmap)|*.xcmap|All files|*.*"},
    {}};

std::vector<TControl*> AddVersionRadios(PageBuilder& p) {
  std::vector<TControl*> radios;
  for (int year = 2004; year <= 2008; year++) {
    const Text number = IntToText(year);
    radios.push_back(&p.Radio(u"XenoCodeVersion", u"XenoCode" + number, u"XenoCode " + number));
  }
  return radios;
}

size_t CheckedOf(const std::vector<TControl*>& radios) {
  const auto found = std::ranges::find_if(radios, [](const TControl* radio) { return radio->GetChecked(); });
  return found == radios.end() ? 0 : size_t(found - radios.begin());
}

}  // namespace

void XenoCodePage(PageBuilder& p) {
  p.Name(u"Settings");
  p.Section(u"Files && directories");
  TControl& configuration = p.Edit(u"ConfigFile", u"Configuration file:");
  TControl& folder = p.Edit(u"OutputFolder", u"Output folder:");
  TControl& map = p.Edit(u"MapFile", u"Map file:");
  TControl& installer = p.Edit(u"MSIPath", u"Path to source MSI package (XenoCode 2007 only):");
  p.Section(u"XenoCode version");
  const std::vector<TControl*> versions = AddVersionRadios(p);
  p.Section(u"Path map (XenoCode 2007+ only)");
  p.Edit(u"PathPrefix", u"Path prefix pattern");
  p.Edit(u"PathReplacement", u"Path replacement pattern");
  p.Rule([&configuration, versions] {
    const bool isProject = versions[2]->GetChecked() || versions[3]->GetChecked();
    configuration.Caption = isProject ? u"Project File:" : u"Configuration File:";
  });

  // The other dialogs open beside the configuration unless something is chosen already.
  const auto besideIt = [&configuration, &page = p.Page()] {
    return page.GetAction() ? page.GetAction()->ExpandExpression(configuration.GetText(), false) : Text();
  };
  using TDialogs = TPathDialog::Kind;
  configuration.ButtonClick = p.Browse(configuration, [versions](const Text& path) {
    return TPathDialog{.Ask = TDialogs::OpenFile, .Title = u"Select File",
                       .Filter = Text(XenoCodeFiles[CheckedOf(versions)].Configurations), .Path = path};
  });
  folder.ButtonClick = p.Browse(folder, [besideIt](const Text& path) {
    return TPathDialog{.Ask = TDialogs::Folder, .Title = u"Select Assembly Output Folder",
                       .Path = path.empty() ? Path::Folder(besideIt()) : path};
  });
  map.ButtonClick = p.Browse(map, [besideIt, versions](const Text& path) {
    return TPathDialog{.Ask = TDialogs::OpenFile, .Title = u"Select File",
                       .Filter = Text(XenoCodeFiles[CheckedOf(versions)].Maps),
                       .Path = path.empty() ? Path::ChangeExtension(besideIt(), u".map") : path};
  });
  installer.ButtonClick = p.Browse(installer, [besideIt](const Text& path) {
    return TPathDialog{.Ask = TDialogs::OpenFile, .Title = u"Select source MSI Package",
                       .Filter = u"MSI Packages (*.msi)|*.msi|All files|*.*",
                       .Path = path.empty() ? Path::Folder(besideIt()) : path};
  });
}

// The list has an order of its own.
static void AddPresets(PageBuilder& p) {
  using enum TXenoCodePreset;
  constexpr std::pair<TXenoCodePreset, TextView> presets[] = {
      {xcpUseDefault, u"Default"},
      {xcpAgressive, u"Aggressive"},
      {xcpConservative, u"Conservative"},
      {xpcSize, u"Size (only for XenoCode 2005)"},
      {xpcMeta, u"Metadata-only (only for XenoCode 2005)"},
      {xcpNull, u"Null"}};
  TControl& list = p.Add(TControlKind::List, u"Presets:");
  std::vector<Text> captions;
  for (auto& [preset, caption] : presets) captions.emplace_back(caption);
  list.SetItems(captions);
  const auto propertyOf = [](const TPMAction& action) { return &action.GetClass().PropertyNamed(u"Preset"); };
  p.Bind(
      u"Preset", list,
      [=, &list](TPMAction& action) {
        const auto chosen = TXenoCodePreset(propertyOf(action)->GetValue(action).ToInt());
        for (auto& [preset, caption] : presets)
          if (preset == chosen) list.SetText(Text(caption));
      },
      [=, &list](TPMAction& action) {
        for (auto& [preset, caption] : presets)
          if (caption == list.GetText()) propertyOf(action)->SetValue(action, int32_t(preset));
      });
}

static void AddWatermarks(PageBuilder& p) {
  constexpr size_t most = 3;
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{}};
  p.Bind(
      u"Watermarks", grid, [&grid](TPMAction& action) { SetTexts(grid, LinesOf(action, u"Watermarks")); },
      [&grid](TPMAction& action) { SetLines(action, u"Watermarks", TextsOf(grid)); });
  const TEntryList list{grid, u"Watermarks", u"Name:"};
  TControl& add = p.Add(TControlKind::Button, u"&Add...");
  add.ButtonClick = [list] { list.Add({{}}); };
  TControl& edit = p.Add(TControlKind::Button, u"&Edit...");
  edit.ButtonClick = [list] { list.Edit(); };
  TControl& remove = p.Add(TControlKind::Button, u"&Delete");
  remove.ButtonClick = [&grid] { DeleteSelectedRows(grid); };
  p.Rule([&] {
    add.IsEnabled = grid.GetRows().size() < most;
    edit.IsEnabled = remove.IsEnabled = grid.GetSelectedRow() >= 0;
  });
}

void XenoCodeSettingsPage(PageBuilder& p) {
  p.Name(u"Options");
  AddPresets(p);
  p.Password(u"PassPhrase", u"Passphrase:");
  p.Section(u"Options");
  p.Check(u"EncryptStrings", u"Encrypt all strings");
  p.Check(u"SuppressMarker", u"Suppress marker (XenoCode 2007 only)");
  p.Section(u"Watermarks");
  AddWatermarks(p);
}

void XenoCodeOptionsPage(PageBuilder& p) {
  constexpr TextView filters[] = {u"XenoCode Executable(xc.exe)|xc.exe|All files|*.*",
                                  u"XenoCode Command Line Exe(xcc.exe)|xcc.exe|All files|*.*",
                                  u"XenoCode Command Line Exe(xbuild.exe)|xbuild.exe|All files|*.*"};
  p.Name(u"XenoCode");
  p.Section(u"Default XenoCode version");
  AddVersionRadios(p);
  p.Section(u"XenoCode location");
  for (int i = 0; i < 5; i++) {
    const Text year = IntToText(2004 + i);
    p.FileEdit(Concat({u"XenoCode", year, u"Exe"}), u"Select the XenoCode executable", filters[std::min(i, 2)])
        .Caption = Concat({u"XenoCode ", year, u" location"});
  }
}

}  // namespace Orvane::DotNet
