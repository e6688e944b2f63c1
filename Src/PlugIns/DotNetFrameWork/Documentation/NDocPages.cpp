/*
 * Builds the property pages for the NDoc action and its options. Plain fields are bound by
 * property name alone. The list of assemblies and the documenter settings need more, so
 * TAssemblyList and TDocumenterSettings hold copies of the lines: Read fills them from the action,
 * the controls change them, and Write puts them back. The handlers share ownership of these two
 * objects, which keeps them alive after the page functions return. The documenter page also
 * follows the version chosen on the other page.
 */
#include "Core/Scripting/UIFunctions.h"
#include "Core/Utils/Strings/NamedValue.h"
#include "Forms/Dialog.h"
#include "Forms/TextRows.h"
#include "Forms/ValueList.h"
#include "PlugIns/DotNetFrameWork/Documentation/NDoc.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <array>

namespace Orvane::DotNet {

// ---- Assemblies, each with its documentation file ----

namespace {

TControl& AddFileBox(TDialog& dialog, TPMAction* action, TextView caption, TextView filter) {
  TControl& box = dialog.Add(TControlKind::Edit, caption);
  // The click comes after this function has returned, so the filter is copied into a Text of its
  // own. When the user cancels the choice, the box keeps its text.
  box.ButtonClick = [&box, action, filter = Text(filter)] {
    if (auto chosen = TUIFunctions::BrowseForFile(action, box.GetText(), filter, u"Select File"))
      box.SetText(*chosen);
  };
  return box;
}

// Answers false when there is no assembly, too.
bool EditAssembly(TPMAction* action, Text& line) {
  const TNamedValue before(line);
  TDialog dialog(u"Add Assembly Filename and  XML Documentaion Filename");
  TControl& assembly = AddFileBox(dialog, action, u"Assembly filename:", u"Assemblies (*.dll, *.exe)|*.dll;*.exe");
  TControl& documentation =
      AddFileBox(dialog, action, u"XML doc filename:", u"/doc Output files (*.xml)|*.xml|All Files|*.*");
  assembly.SetText(before.Name);
  documentation.SetText(before.Value);
  // Keeps the browse handler that AddFileBox set, and runs it first. After C:\Bin\a.dll is chosen,
  // C:\Bin\a.xml is filled in if it exists, but a documentation file already entered is not
  // replaced.
  assembly.ButtonClick = [&, browse = assembly.ButtonClick] {
    browse();
    const Text beside = Path::ChangeExtension(assembly.GetText(), u".xml");
    if (documentation.GetText().empty() && FileSystem::FileExists(beside)) documentation.SetText(beside);
  };
  if (!ShowDialog(dialog) || assembly.GetText().empty()) return false;
  line = Concat({assembly.GetText(), u"=", documentation.GetText()});
  return true;
}

// Works on its own copy of the lines, and the action sees changes only through Write. Read has to
// come first, as it also supplies the action that the dialogs need. Rows of the grid and entries
// of FLines have the same order, so a row number serves as an index.
class TAssemblyList {
public:
  explicit TAssemblyList(TControl& grid) : FGrid(grid) { grid.Columns = {{}}; }

  void Read(TPMAction& action) {
    FAction = Ref<TPMAction>(&action);
    FLines = LinesOf(action, u"Assemblies");
    Show(-1);
  }
  void Write(TPMAction& action) const { SetLines(action, u"Assemblies", FLines); }

  void Add() {
    Text line;
    if (!EditAssembly(FAction.Get(), line)) return;
    FLines.push_back(line);
    Show(int32_t(FLines.size()) - 1);
  }
  void Edit() {
    const int32_t row = FGrid.GetSelectedRow();
    // A negative row means that nothing is selected; it has to be tested before the cast to size_t
    // makes a huge index of it.
    if (row >= 0 && EditAssembly(FAction.Get(), FLines[size_t(row)])) Show(row);
  }
  void Remove() {
    const int32_t row = FGrid.GetSelectedRow();
    if (row < 0) return;
    if (Ask(u"Confirm", u"Are you sure you want to delete the selected assembly reference?") != TAnswer::Yes)
      return;
    FLines.erase(FLines.begin() + row);
    // Removes the selection too, so a second click can't delete the entry that moved up.
    Show(-1);
  }

private:
  // Rebuilds all rows from FLines: "a.dll=C:\Doc\a.xml" shows as "a.dll (a.xml)", and "a.dll=" as
  // "a.dll".
  void Show(int32_t selectedRow) {
    std::vector<Text> texts;
    for (const Text& line : FLines) {
      const TNamedValue files(line);
      texts.push_back(files.Value.empty() ? files.Name
                                          : Concat({files.Name, u" (", Path::Name(files.Value), u")"}));
    }
    SetTexts(FGrid, texts, selectedRow);
  }

  TControl& FGrid;
  Ref<TPMAction> FAction;
  std::vector<Text> FLines;
};

void AddAssemblyList(PageBuilder& p) {
  TControl& grid = p.Add(TControlKind::Grid, {});
  // Each lambda below holds a shared pointer to the list, so it lives as long as the last of them.
  const auto list = std::make_shared<TAssemblyList>(grid);
  p.Bind(
      u"Assemblies", grid, [list](TPMAction& action) { list->Read(action); },
      [list](TPMAction& action) { list->Write(action); });
  p.Add(TControlKind::Button, u"Add").ButtonClick = [list] { list->Add(); };
  TControl& edit = p.Add(TControlKind::Button, u"Edit");
  edit.ButtonClick = [list] { list->Edit(); };
  TControl& remove = p.Add(TControlKind::Button, u"Remove");
  remove.ButtonClick = [list] { list->Remove(); };
  p.Rule([&] { edit.IsEnabled = remove.IsEnabled = grid.GetSelectedRow() >= 0; });
}

}  // namespace

void NDocPage(PageBuilder& p) {
  p.Name(u"NDoc Options");
  p.Section(u"NDoc modes");
  const TControl& byProject = p.Radio(u"NDocMode", u"ndocUseProjectFile", u"Use NDoc project file");
  p.FileEdit(u"ProjectFile", u"Select File", u"NDoc Project Files (*.ndoc)|*.ndoc");
  p.Radio(u"NDocMode", u"ndocAssemblies", u"Specify assemblies");
  AddAssemblyList(p);
  p.Radio(u"NDocMode", u"ndocFindAssemblies", u"Search for assembiles (specify a starting directory)");
  p.FolderEdit(u"FindDirectory", u"Select the base directory");
  p.Edit(u"MaximumDepth", u"Maximum depth");
  p.Section(u"Options");
  TControl& verbose = p.Check(u"Verbose", u"Verbose output");
  TControl& summaries =
      p.FileEdit(u"NamespaceSummFile", u"Select File", u"Text Files (*.txt)|*.txt|All Files|*.*");
  summaries.Caption = u"Namespace summaries file:";
  // The summaries file is passed to the tool only in the two modes without a project file.
  p.Rule([&] { verbose.IsEnabled = summaries.IsEnabled = !byProject.GetChecked(); });
  p.Section(u"NDoc version");
  p.Radio(u"NDocVersion", u"NDoc12", u"1.2");
  p.Radio(u"NDocVersion", u"NDoc13", u"1.3");
}

// ---- The documenter and its settings ----

namespace {

// In the order of TPMNDocAction::Documenters; the last leaves the choice to the tool.
constexpr TextView DocumenterCaptions[] = {u"HTML Help 2", u"JavaDoc", u"LaTeX",       u"LinearHtml",   u"MSDN",
                                           u"MSDN 2003",   u"XML",     u"VS.NET 2003", u"<unspecified>"};
// Serves both as the index of the last caption, 8, and as the number of real documenters, so loops
// below it cover just those.
constexpr size_t Unspecified = std::size(DocumenterCaptions) - 1;

// Keeps the order, but entries after a missing one move up. A position in the shown list is
// therefore no documenter number, and Chosen goes by the caption instead.
std::vector<Text> DocumenterCaptionsWithout(const std::vector<TextView>& missing) {
  std::vector<Text> captions;
  for (TextView caption : DocumenterCaptions)
    if (std::ranges::count(missing, caption) == 0) captions.emplace_back(caption);
  return captions;
}

// Keeps the settings of all documenters, and shows those of the chosen one.
class TDocumenterSettings {
public:
  TDocumenterSettings(TPropertyPage& page, TControl& choice, TControl& table)
      : FPage(page), FChoice(choice), FTable(table) {}

  void Read(TPMAction& action) {
    const auto numberOf = [&](TextView name) {
      return action.GetClass().PropertyNamed(name).GetValue(action).ToInt();
    };
    FVersion = TNDocVersion(numberOf(u"NDocVersion"));
    // The lines have to be read before Show puts those of the chosen documenter into the table.
    for (size_t i = 0; i < Unspecified; i++)
      FLines[i] = LinesOf(action, TPMNDocAction::Documenters()[i].Property);
    FChoice.SetItems(DocumenterCaptionsWithout({}));
    const auto documenter = TDocumenter(numberOf(u"Documenter"));
    // Setting the position directly works only because the full list was just put in. docXML is 7
    // and gets position 6; docDefault gets the last one.
    FChoice.SetItemIndex(int32_t(documenter == TDocumenter::docDefault ? Unspecified : size_t(documenter) - 1));
    Show();
  }

  // The other page may have another version by now, and the user may have chosen another documenter.
  void Update() {
    const TControl* isNDoc12 = FPage.FindOnOtherPage(u"NDocVersion");
    // Comes before the comparison, as a new version can take the chosen documenter off the list
    // and so change the choice.
    if (isNDoc12) OfferFor(isNDoc12->GetChecked() ? TNDocVersion::NDoc12 : TNDocVersion::NDoc13);
    if (Chosen() == FShown) return;
    // Keep must run while FShown still names the old documenter, or its values would be stored
    // under the new one.
    Keep();
    Show();
  }

  void Write(TPMAction& action) {
    Update();
    // Update stores the table only when the documenter changes, so edits to the one still shown
    // have to be taken over here. The lists of all documenters are then written, not just the
    // chosen one.
    Keep();
    for (size_t i = 0; i < Unspecified; i++)
      SetLines(action, TPMNDocAction::Documenters()[i].Property, FLines[i]);
    const auto documenter = FShown == Unspecified ? TDocumenter::docDefault : TDocumenter(FShown + 1);
    action.GetClass().PropertyNamed(u"Documenter").SetValue(action, int32_t(documenter));
  }

private:
  void OfferFor(TNDocVersion version) {
    // Stores the new version and compares the old one in one step; with the same version the list
    // stays untouched.
    if (std::exchange(FVersion, version) == version) return;
    const Text chosen = FChoice.GetText();
    FChoice.SetItems(version == TNDocVersion::NDoc12
                         ? DocumenterCaptionsWithout({u"MSDN 2003", u"VS.NET 2003"})
                         : DocumenterCaptionsWithout({u"HTML Help 2"}));
    // New items can lose the choice, so its caption is put back. If HTML Help 2 was chosen and
    // version 1.3 doesn't offer it, the empty text that results is turned into <unspecified>.
    FChoice.SetText(chosen);
    if (FChoice.GetText().empty()) FChoice.SetText(Text(DocumenterCaptions[Unspecified]));
  }
  // For XML this gives 6 even when the list for version 1.2 shows it at position 5. A text that
  // isn't among the captions is found at the end, 9, which min turns into Unspecified.
  size_t Chosen() const {
    const auto* found = std::ranges::find(DocumenterCaptions, FChoice.GetText());
    return std::min(size_t(found - DocumenterCaptions), Unspecified);
  }
  void Keep() {
    if (FShown != Unspecified) TakeValues(FTable, FLines[FShown]);
  }
  // For Unspecified the table gets the empty extra entry of FLines and is disabled, so Keep has
  // nothing to store from it.
  void Show() {
    FShown = Chosen();
    ShowValues(FTable, FLines[FShown]);
    FTable.IsEnabled = FShown != Unspecified;
  }

  TPropertyPage& FPage;
  TControl &FChoice, &FTable;
  TNDocVersion FVersion = TNDocVersion::NDoc12;
  std::array<std::vector<Text>, Unspecified + 1> FLines;  // none for the last
  size_t FShown = Unspecified;
};

}  // namespace

void NDocDocumenterPage(PageBuilder& p) {
  p.Name(u"Documenter");
  TControl& choice = p.Add(TControlKind::List, {});
  TControl& table = AddValueTable(
      p, u"Documenter properties (these have no effect if using an NDoc project file)", u"Property");
  const auto settings = std::make_shared<TDocumenterSettings>(p.Page(), choice, table);
  p.Bind(
      u"Documenter", choice, [settings](TPMAction& action) { settings->Read(action); },
      [settings](TPMAction& action) { settings->Write(action); });
  // Reacts to a new documenter as well as to a new version on the other page.
  p.Rule([settings] { settings->Update(); });
}

void NDocOptionsPage(PageBuilder& p) {
  p.Name(u"NDoc");
  p.Section(u"NDoc location");
  constexpr TextView filter = u"NDoc Console (NDocConsole.exe)|ndocconsole.exe";
  p.FileEdit(u"NDocLocation", u"Select File", filter).Caption = u"NDoc 1.2";
  p.FileEdit(u"NDoc13Location", u"Select File", filter).Caption = u"NDoc 1.3";
  p.Section(u"Default NDoc version");
  // Uses the public name of the option, which is published as DefaultVersion.
  p.Radio(u"DefaultNDocVer", u"NDoc12", u"NDoc 1.2");
  p.Radio(u"DefaultNDocVer", u"NDoc13", u"NDoc 1.3");
}

}  // namespace Orvane::DotNet
