#include "Forms/FileSelectionEditor.h"

#include "Forms/FolderView.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Path.h"
#include "Runtime/Registry.h"

namespace Orvane {
namespace {

TRegistryKey SettingsOfEditor() {
  return TRegistryKey(TRegistryRoot::HKEY_CURRENT_USER, u"Software\\Orvane\\Pellmar\\8.0\\Options\\CDBurner");
}

// Where a path of this machine is on a disc: without its drive, and with the separators of discs.
Text PlaceOnDisc(TextView path) { return ReplaceAll(path.substr(Path::Drive(path).size()), u"/", u"\\"); }

Text ComplaintAbout(const Text& destination) {
  if (!destination.starts_with(u'\\')) return u"The destination must start with a \"\\\"";
  if (destination.find_first_of(u"/:*?\"<>|") == Text::npos) return {};
  return u"The destination directory can't contain the following characters:  / : * ? \" < > |";
}

// Each row of the list is the selection of the same index.
class TFrmFileSelections : public TDialog {
public:
  TFrmFileSelections(const TFileSelectionList& selections, bool showsHidden)
      : TDialog(u"File Selection"),
        FShowHidden(Add(TControlKind::Check, u"Show Hidden Files and Directories")),
        FView(*this, u"*"),
        FPath(Add(TControlKind::Edit, u"File/folder:")),
        FFileSpec(Add(TControlKind::Edit, u"File spec:")),
        FIsRegExpr(Add(TControlKind::Check, u"Regular Expression")),
        FRecurse(Add(TControlKind::Check, u"Recurse")),
        FDestination(Add(TControlKind::Edit, u"Destination:")),
        FList(Add(TControlKind::Grid, {})),
        FAdd(AddButton(u"Add Selected File(s)", [this] { AddChosen(); })),
        FRemove(AddButton(u"Remove Selected File(s)", [this] { RemoveSelected(); })),
        FUpdate(AddButton(u"Update File/Folder", [this] { UpdateSelected(); })),
        FSave(AddButton(u"Save Selection to File", [this] { Save(); })) {
    AddButton(u"Load Selection from File", [this] { Load(); });
    FList.Columns = {{u"Type"}, {u"Recurse"}, {u"File/Folder"}, {u"Destination"}};
    FList.OnChange = [this] { RowChosen(); };
    FView.OnFolderChosen = [this] { ShowFolder(); };
    FView.OnItemsChosen = [this] { ShowItem(FView.SelectedItems().front()); };
    FShowHidden.SetChecked(showsHidden);
    Rule([this] { FView.SetShowsHidden(FShowHidden.GetChecked()); });
    Rule([this] { EnableButtons(); });
    if (const Text last = SettingsOfEditor().ReadText(u"LastPath"); !last.empty()) FView.SelectFolder(last);
    Take(selections);
  }

  const TFileSelectionList& GetFileSelections() const { return FSelections; }
  bool ShowsHidden() const { return FShowHidden.GetChecked(); }
  void RememberFolder() const { SettingsOfEditor().Write(u"LastPath", FView.Tree.GetText()); }

private:
  // ---- The entry ----

  TFileSelection Entry() const {
    TFileSelection entry;
    entry.Path = FPath.GetText();
    entry.IsFolder = FFileSpec.IsEnabled;
    entry.RegExprPattern = FFileSpec.GetText();
    entry.Recurse = FRecurse.GetChecked();
    entry.IsRegExpr = FIsRegExpr.GetChecked();
    entry.Destination = FDestination.GetText();
    return entry;
  }
  void ShowEntry(const TFileSelection& entry) {
    for (TControl* control : {&FFileSpec, &FRecurse, &FIsRegExpr}) control->IsEnabled = entry.IsFolder;
    FPath.SetText(entry.Path);
    FFileSpec.SetText(entry.GetRegExprPattern());
    FRecurse.SetChecked(entry.Recurse);
    FIsRegExpr.SetChecked(entry.IsRegExpr);
    FDestination.SetText(entry.Destination);
    FShown = Entry().AsString();
  }
  void ShowFolder() {
    TFileSelection entry = Entry();
    entry.IsFolder = true;
    entry.Path = FView.Tree.GetText();
    entry.RegExprPattern.clear();
    entry.Destination = u"\\";
    ShowEntry(entry);
  }
  static TFileSelection SelectionOf(const TFolderView::TItem& item) {
    TFileSelection selection;
    selection.Path = item.Path;
    selection.Size = item.Size;
    selection.IsFolder = selection.Recurse = item.IsFolder;
    if (item.IsFolder) selection.Destination = PlaceOnDisc(item.Path);
    return selection;
  }
  void ShowItem(const TFolderView::TItem& item) { ShowEntry(SelectionOf(item)); }

  bool HasValidDestination() {
    if (FDestination.GetText().empty()) FDestination.SetText(u"\\");
    const Text complaint = ComplaintAbout(FDestination.GetText());
    if (!complaint.empty()) Tell(Concat({u"Unable to add/modify selection: ", CrLf, CrLf, complaint}));
    return complaint.empty();
  }

  // ---- The list ----

  static TGridRow RowOf(const TFileSelection& selection) {
    const TextView recurse = !selection.IsFolder ? u"" : selection.Recurse ? u"Yes" : u"No";
    return {selection.IsFolder ? u"Folder" : u"File", Text(recurse), selection.GetSelection(),
            selection.Destination};
  }
  void ShowSelections(int32_t selectedRow) {
    std::vector<TGridRow> rows;
    for (const TFileSelection& selection : FSelections) rows.push_back(RowOf(selection));
    FList.SetRows(std::move(rows));
    FList.SetSelectedRow(selectedRow);
  }
  void Append(const TFileSelection& selection) {
    if (!selection.Path.empty() &&
        !FSelections.DoesSelectionExist(selection.GetSelection(), selection.Destination))
      FSelections.AddSelection(selection);
  }
  void Take(const TFileSelectionList& selections) {
    FSelections = {};
    for (const TFileSelection& selection : selections) Append(selection);
    ShowSelections(FSelections.GetSelectionCount() ? 0 : -1);
  }
  void RowChosen() {
    if (const int32_t row = FList.GetSelectedRow(); row >= 0)
      ShowEntry(FSelections.GetSelectionAtIndex(size_t(row)));
    ApplyRules();
  }

  void EnableButtons() {
    const TFileSelection entry = Entry();
    const std::vector<size_t>& rows = FList.GetSelectedRows();
    const bool isBrowsing = HasFocus(FView.List);
    FUpdate.IsEnabled = !isBrowsing && rows.size() == 1 && !entry.Path.empty() && entry.AsString() != FShown;
    FAdd.IsEnabled = !entry.Path.empty() && !HasFocus(FList) &&
                     !FSelections.DoesSelectionExist(entry.GetSelection(), entry.Destination);
    FRemove.IsEnabled = !isBrowsing && !rows.empty() && FList.GetRows()[rows[0]][2] == entry.GetSelection();
    FSave.IsEnabled = FSelections.GetSelectionCount() > 0;
  }

  // ---- What the buttons do ----

  void AddChosen() {
    if (HasFocus(FView.List)) {
      for (const TFolderView::TItem& item : FView.SelectedItems())
        if (item.IsFolder && IsCtrlDown)
          AddFilesOf(item.Path);
        else
          Append(SelectionOf(item));
    } else if (HasValidDestination())
      Append(Entry());
    else
      return;
    ShowSelections(int32_t(FSelections.GetSelectionCount()) - 1);
  }
  // Adds each file below the folder, in the same folders on the disc.
  void AddFilesOf(const Text& folder) {
    TStrings files;
    TFileSelection::ProcessFolder(files, folder,
                                  {.Pattern = u"*", .Recurses = !IsShiftDown, .IncludesHidden = true});
    for (auto& file : files) {
      TFileSelection selection;
      selection.Path = file.String;
      if (const auto found = FileSystem::Find(file.String, false)) selection.Size = SizeInKB(found->Size);
      selection.Destination = PlaceOnDisc(Path::Folder(file.String));
      Append(selection);
    }
  }
  void UpdateSelected() {
    if (!HasValidDestination()) return;
    const int32_t row = FList.GetSelectedRow();
    const TFileSelection old = FSelections.GetSelectionAtIndex(size_t(row));
    *FSelections.FindSelection(old.GetSelection(), old.Destination) = Entry();
    ShowSelections(row);
  }
  void RemoveSelected() {
    for (size_t row : FList.GetSelectedRows()) {
      const TGridRow& cells = FList.GetRows()[row];
      FSelections.DeleteSelection(cells[2], cells[3]);
    }
    ShowSelections(FSelections.GetSelectionCount() ? 0 : -1);
  }

  static std::optional<Text> AskForFile(TPathDialog::Kind kind) {
    return SelectPath(
        {.Ask = kind, .Title = {}, .DefaultExtension = u".txt", .Filter = u"Text (*.txt)|*.txt", .Path = {}});
  }
  void Load() {
    const auto file = AskForFile(TPathDialog::Kind::OpenFile);
    if (!file) return;
    try {
      Take(TFileSelectionList(TextView(*file)));
    } catch (const Exception& error) {
      return Tell(u"Error loading selections: " + error.Message());
    }
    Tell(u"Selections Loaded.");
  }
  void Save() {
    const auto file = AskForFile(TPathDialog::Kind::SaveFile);
    if (!file) return;
    FSelections.SaveSelectionsToFile(*file);
    Tell(u"Selections Saved.");
  }

  TFileSelectionList FSelections;
  Text FShown;  // what the entry was when it was filled
  TControl& FShowHidden;
  TFolderView FView;
  TControl &FPath, &FFileSpec, &FIsRegExpr, &FRecurse, &FDestination, &FList;
  TControl &FAdd, &FRemove, &FUpdate, &FSave;
};

}  // namespace

bool EditFileSelections(TFileSelectionList& selections, bool& showsHidden) {
  auto dialog = Make<TFrmFileSelections>(selections, showsHidden);
  if (!ShowDialog(*dialog)) return false;
  dialog->RememberFolder();
  selections = dialog->GetFileSelections();
  showsHidden = dialog->ShowsHidden();
  return true;
}

}  // namespace Orvane
