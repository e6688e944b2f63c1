/*
 * Builds the property pages of both Help & Manual actions and registers their file and folder
 * editors. The settings page chooses the project, the version and the formats to make, and a rule
 * there hides what the chosen version can't make. One function builds the output page of any
 * format: version 3 keeps its include options as bits in a number, later versions as names between
 * commas. The check lists translate between that stored form and ticks, relying on fixed item
 * positions, so the item order can't be changed freely.
 */
#include "PlugIns/HelpAndManualPackage/HelpPages.h"

#include "Core/Actions/Design/PropertyEditors.h"
#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "PlugIns/HelpAndManualPackage/HelpActions.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane::HelpAndManual {

using enum THelpFormat;

// ---- Settings ----

namespace {

constexpr TextView NewProjects = u"Help & Manual 5/6/7 Files (*.hmxz, *.hmxp)|*.hmxz;*.hmxp";

// The list begins at version 4; version 3 has an action of its own.
void AddVersion(PageBuilder& p, TControl& version) {
  version.SetItems({u"Help & Manual 4", u"Help & Manual 5", u"Help & Manual 5.3", u"Help & Manual 6.0",
                    u"Help & Manual 7.0", u"Help & Manual 8.0", u"Help & Manual 9.0", u"Help & Manual 10.0"});
  // The property is looked up by name on the class of the action at hand, so the page needs no
  // knowledge of the action's type.
  const auto property = [](TPMAction& action) { return &action.GetClass().PropertyNamed(u"HMVersion"); };
  p.Bind(
      u"HMVersion", version,
      [&version, property](TPMAction& action) {
        // Number 0 is version 3, which isn't in the list: the list is hidden and its index becomes
        // -1. Number 1 is version 4 and selects item 0.
        const int64_t number = property(action)->GetValue(action).ToInt();
        version.IsVisible = number > 0;
        version.SetItemIndex(int32_t(number) - 1);
      },
      [&version, property](TPMAction& action) {
        // A hidden list has index -1 and would write 0, so the property is left alone then.
        if (version.IsVisible) property(action)->SetValue(action, version.GetItemIndex() + 1);
      });
}

// Only what the version can make is offered and ticked.
void OfferFormatsOf(const TControl& version, const std::vector<TControl*>& formats) {
  // Indexes are those of the version list: 3 is version 6.0 and 4 is version 7.0. The -1 of
  // version 3 falls below each limit, so it gets WinHelp and RTF but not EPub, Mobi or Docx.
  const int32_t index = version.GetItemIndex();
  const auto offer = [&](THelpFormat format, bool isThere) {
    formats[size_t(format)]->IsVisible = isThere;
    // The tick goes too, or a format that is no longer to be seen would stay ordered.
    if (!isThere) formats[size_t(format)]->SetChecked(false);
  };
  offer(EPub, index >= 3);
  offer(Mobi, index >= 4);
  offer(Docx, index >= 4);
  offer(WinHelp, index < 4);
  offer(RTF, index < 4);
}

}  // namespace

void HelpSettingsPage(PageBuilder& p) {
  p.Name(u"Options");
  TControl& project = p.Edit(u"ProjectFile", u"Project file :");
  p.SavedFileEdit(u"ErrorLogFile", u"Select Log File", u"Help & Manual Log Files(*.log;*.txt)|*.log;*.txt")
      .Caption = u"Error log file :";
  p.SavedFileEdit(u"VariablesFile", u"Select Variables File", u"Help & Manual Variables Files(*.*)|*.*").Caption =
      u"Variables file :";
  std::vector<TControl*> formats;
  // The checks are collected in the order of THelpFormat, because OfferFormatsOf finds them by the
  // number of the format.
  for (auto& format : HelpFormats) formats.push_back(&p.Check(format.Compile, format.Order));
  p.Check(u"DontClose", u"Don't close");
  p.Check(u"KeepTemp", u"Keep temp files");
  p.Check(u"FailOnWarnings", u"Fail on warnings (error log file must be set for this to work)");
  TControl& version = p.Add(TControlKind::List, u"H && M version ");
  AddVersion(p, version);
  // The vector is captured by value, since it is gone when this function returns while the rule
  // goes on being used.
  p.Rule([&version, formats] { OfferFormatsOf(version, formats); });
  project.ButtonClick = p.Browse(project, [&version](const Text& path) {
    // The filter is chosen when the button is clicked, so it follows the version that is set at
    // that moment.
    const TextView filter = !version.IsVisible            ? u"Help & Manual3 Files(*.hm3)|*.hm3"
                            : version.GetItemIndex() == 0 ? u"Help & Manual 4 Files (*.hmx)|*.hmx"
                                                          : NewProjects;
    return TPathDialog{
        .Ask = TPathDialog::Kind::OpenFile, .Title = u"Select Project File", .Filter = Text(filter), .Path = path};
  });
}

// ---- What a format includes ----

namespace {

// The first nine items of each check list are these builds. Items from 9 on are known by their
// names alone.
constexpr size_t FixedBuilds = 9;  // have codes, and can't be removed
// Each code has the position of its build in the list of BuildsOf: CHM is 1, as HTML Help is
// there. ShowBuilds and TickedBuilds take the one index for the other.
constexpr TextView BuildCodes[FixedBuilds] = {u"HXS", u"CHM",   u"HLP",  u"HTML", u"RTF",
                                              u"PDF", u"EBOOK", u"EPUB", u"DOCX"};

// Version 3 stores bits. Some of them mean nothing.
int BitOfOldBuild(size_t item) { return int(item) + (item < FixedBuilds ? 1 : 4); }

// Items 0 to 8 stand for bits 1 to 9, and the user-defined items 9 to 12 for bits 13 to 16. A
// stored 8 has bit 3 set and so ticks item 2, WinHelp.
void AddOldBuilds(PageBuilder& p, TextView property) {
  TControl& builds = p.Add(TControlKind::CheckList, u"Include options : ");
  builds.SetItems({u"Microsoft Help 2.0", u"HTML Help", u"WinHelp", u"Browser Help", u"Print Manual",
                   u"PDF Export", u"EBook", u"Demo Build", u"Docx", u"User Defined 1", u"User Defined 2",
                   u"User Defined 3", u"User Defined 4"});
  const auto bits = [name = Text(property)](TPMAction& action) {
    return &action.GetClass().PropertyNamed(name);
  };
  p.Bind(
      property, builds,
      [&builds, bits](TPMAction& action) {
        const int64_t value = bits(action)->GetValue(action).ToInt();
        for (size_t i = 0; i < builds.GetItems().size(); i++)
          builds.SetItemChecked(i, value >> BitOfOldBuild(i) & 1);
      },
      [&builds, bits](TPMAction& action) {
        // Starts from the stored number and changes only the bits that have an item. Bits 0 and 10
        // to 12 have none and keep what they had.
        int64_t value = bits(action)->GetValue(action).ToInt();
        for (size_t i = 0; i < builds.GetItems().size(); i++) {
          const int64_t bit = int64_t(1) << BitOfOldBuild(i);
          value = builds.GetCheckedItems()[i] ? value | bit : value & ~bit;
        }
        bits(action)->SetValue(action, int32_t(value));
      });
}

// The first nine have to match BuildCodes in number and order. Whatever comes after them is stored
// under the name shown here.
std::vector<Text> BuildsOf(bool hasSkin) {
  std::vector<Text> builds = {u"Microsoft Help 2.0", u"HTML Help",   u"WinHelp",
                              u"Browser Help",       u"Print Manual", u"PDF Export",
                              u"eWriter Exe",        u"eWriter eBook", u"Docx Help"};
  // These follow the fixed builds, so the Remove button works on them too. They come back without
  // a tick when the page is loaded again.
  if (hasSkin)
    for (TextView part : {u"3-frame layout", u"Breadcrumb trail", u"Feedback button", u"Print button",
                          u"Toggle toggles button", u"WebHelp subtitle", u"URL link display", u"Auto-TOC",
                          u"Sortable tables", u"Show/Hide Navigation Pane button"})
      builds.emplace_back(part);
  return builds;
}

// Changes the items; those that stay keep their ticks.
void SetBuilds(TControl& list, std::vector<Text> items, std::vector<bool> ticks) {
  list.SetItems(std::move(items));
  // Ticks are set again by position, so the caller has to change items and ticks in the same way.
  for (size_t i = 0; i < ticks.size(); i++) list.SetItemChecked(i, ticks[i]);
}

void AppendTicked(TControl& list, const Text& build) {
  std::vector<Text> items = list.GetItems();
  std::vector<bool> ticks = list.GetCheckedItems();
  items.push_back(build);
  ticks.push_back(true);
  SetBuilds(list, std::move(items), std::move(ticks));
}

// With "CHM, MyBuild" the code CHM ticks item 1, and MyBuild, if no item has that name, is added
// as a ticked MYBUILD. Adding it matters: a name that was dropped here would be lost on the next
// save. Empty parts, as between two commas, are passed over.
void ShowBuilds(TControl& list, TextView stored) {
  for (const Text& part : Split(stored, u',')) {
    const Text name(Trim(part));
    if (name.empty()) continue;
    // Codes are tried before item names, and the place of a code is at once the place of its item.
    const int32_t code = IndexOfText(BuildCodes, name);
    const int32_t item = code >= 0 ? code : IndexOfText(list.GetItems(), name);
    if (item >= 0) list.SetItemChecked(size_t(item), true);
    else AppendTicked(list, UpperCase(name));
  }
}

// The reverse of ShowBuilds: fixed builds are written as codes, the others by name. A custom build
// without a tick isn't written, so it is no longer in the list after the next load.
Text TickedBuilds(const TControl& list) {
  std::vector<Text> ticked;
  for (size_t i = 0; i < list.GetItems().size(); i++)
    if (list.GetCheckedItems()[i]) ticked.push_back(i < FixedBuilds ? Text(BuildCodes[i]) : list.GetItems()[i]);
  return Join(ticked, u",");
}

void AskForBuild(TControl& list) {
  std::optional<Text> name = Text();
  // Cancelling or an empty name ends the loop. A name that is already in the list is reported and
  // then offered again for editing, because it is passed back as the starting text.
  while ((name = AskForText(u"Add Custom Build", u"Custom Build Name", *name)) && !name->empty()) {
    if (IndexOfText(list.GetItems(), *name) < 0) return AppendTicked(list, *name);
    Tell(Concat({u"A Custom Build Named : ", *name, u" - already exists!"}));
  }
}

void RemoveSelectedBuild(TControl& list) {
  const int32_t selected = list.GetItemIndex();
  // The cast keeps the comparison signed. With no selection the index is -1, which would turn into
  // a huge number if compared with a size_t and get past this test.
  if (selected < int32_t(FixedBuilds)) return;
  std::vector<Text> items = list.GetItems();
  std::vector<bool> ticks = list.GetCheckedItems();
  // Items and ticks are erased at the same place, or all ticks after it would move to the wrong
  // build.
  items.erase(items.begin() + selected);
  ticks.erase(ticks.begin() + selected);
  SetBuilds(list, std::move(items), std::move(ticks));
}

void AddBuilds(PageBuilder& p, TextView property, bool hasSkin) {
  TControl& builds = p.Add(TControlKind::CheckList, u"Include options : ");
  const auto options = [name = Text(property)](TPMAction& action) {
    return &action.GetClass().PropertyNamed(name);
  };
  p.Bind(
      property, builds,
      [&builds, options, hasSkin](TPMAction& action) {
        // The list is filled afresh on each load, so custom builds shown for one action don't stay
        // for the next. This has to come before ShowBuilds, which ticks items that are there.
        builds.SetItems(BuildsOf(hasSkin));
        ShowBuilds(builds, options(action)->GetText(action));
      },
      [&builds, options](TPMAction& action) { options(action)->SetText(action, TickedBuilds(builds)); });
  p.Add(TControlKind::Button, u"&Add").ButtonClick = [&builds] { AskForBuild(builds); };
  TControl& remove = p.Add(TControlKind::Button, u"&Remove");
  remove.ButtonClick = [&builds] { RemoveSelectedBuild(builds); };
  // The same limit as in RemoveSelectedBuild, so the button is off for fixed builds and when
  // nothing is selected.
  p.Rule([&builds, &remove] { remove.IsEnabled = builds.GetItemIndex() >= int32_t(FixedBuilds); });
}

}  // namespace

// ---- A page for each format ----

namespace {

// The name of the property with the skin file, or empty for a format without one. The answer also
// decides whether the list of builds gets the parts of a skin.
TextView SkinOf(THelpFormat format) {
  switch (format) {
    case HTMLHelp: return u"SkinFileName";
    case MSHelp2: return u"VSSkinFileName";
    case BrowserHelp: return u"WebSkinFileName";
    case MMHelp: return u"MMSkinFileName";
    default: return {};
  }
}

}  // namespace

// The property names come from HelpFormats, so this works for an action that publishes them under
// those names. The old form differs in storing bits and in having no skin for a single format.
void BuildOutputPage(PageBuilder& p, THelpFormat format, bool isOld) {
  const THelpFormatNames& names = NamesOf(format);
  p.Name(names.Page);
  TControl& output = p.SavedFileEdit(names.File, u"Select Output File", names.Filter, names.Extension);
  output.Caption = u"Output file :";
  const TextView skin = isOld ? TextView() : SkinOf(format);
  if (isOld) AddOldBuilds(p, names.Options);
  else AddBuilds(p, names.Options, !skin.empty());
  if (!skin.empty())
    p.FileEdit(skin, u"Select Template", u"Help & Manual Skins(*.hmskin)|*.hmskin").Caption = u"Skin File";
  // Asked for in the old form as well, where the PDF page has a template too.
  if (format == PDF || format == Docx)
    p.FileEdit(format == PDF ? u"PDFTemplateFile" : u"DocxTemplateFile", u"Select Template",
               u"Template Files(*.mnl)|*.mnl").Caption = u"Template file :";
}

// ---- Editors ----

void RegisterHelpEditors() {
  RegisterFileEditor<THM3Action>(u"ProjectFile", {.Title = u"Select Project File",
                                                  .DefaultExtension = u".hm3",
                                                  .Filter = u"Help & Manual 3 Files(*.hm3)|*.hm3"});
  // Browser help is left out because its property gets a folder editor below.
  for (THelpFormat format : {WinHelp, HTMLHelp, MSHelp2, PDF, RTF, MMHelp}) {
    const THelpFormatNames& names = NamesOf(format);
    // Registered for the common base class, while the project file above is tied to the version 3
    // action and its .hm3 files.
    RegisterFileEditor<TCustomHMAction>(
        names.File,
        {.Title = u"Select Output File", .DefaultExtension = names.Extension, .Filter = names.Filter});
  }
  RegisterFolderEditor<TCustomHMAction>(u"BrowserHelpFile", u"Select Output Directory");
  RegisterFileEditor<TCustomHMAction>(u"PDFTemplateFile", {.Title = u"Select Template",
                                                           .DefaultExtension = u".mnl",
                                                           .Filter = u"HM3 Template Files(*.mnl)|*.mnl"});
  RegisterFileEditor<TCustomHMAction>(
      u"ErrorLogFile", {.Title = u"Select Log File",
                        .DefaultExtension = u".log",
                        .Filter = u"Help & Manual3 Log Files(*.log;*.txt)|*.log;*.txt"});
}

}  // namespace Orvane::HelpAndManual
