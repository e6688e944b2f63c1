#include "Forms/PathList.h"

#include "Forms/Dialog.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

class TPathList {
public:
  TPathList(TControl& grid, const TPathListOptions& options)
      : FGrid(grid), FOptions(options) {}

  void Read(const std::vector<Text>& entries) {
    std::vector<TGridRow> rows;
    for (const Text& entry : entries) rows.push_back({entry});
    FGrid.SetRows(rows);
  }
  std::vector<Text> Entries() const {
    std::vector<Text> entries;
    for (const TGridRow& row : FGrid.GetRows()) entries.push_back(row[0]);
    return entries;
  }

  void AddFile() {
    if (auto file = Select(TPathDialog::Kind::OpenFile, u"Select File")) AddChecked(*file);
  }
  void AddFolder() {
    if (auto folder = Select(TPathDialog::Kind::Folder, u"Select a folder"))
      Add(Path::WithSeparator(*folder) + FOptions.FolderMask);
  }
  void AddOther() {
    if (auto entry = AskForText(u"Other Filespec", u"Filespec:", FOptions.OtherProposal)) AddChecked(*entry);
  }
  // The new text comes last; an empty one only takes the old one away.
  void Edit() {
    const int32_t row = FGrid.GetSelectedRow();
    if (row < 0) return;
    auto entry = AskForText(u"Edit value", u"New value:", FGrid.GetRows()[size_t(row)][0]);
    if (!entry || !Accepts(*entry)) return;
    Delete();
    if (entry->empty()) return;
    Append(*entry);
    FGrid.SetSelectedRow(int32_t(FGrid.GetRows().size()) - 1);
  }
  void Delete() {
    const int32_t row = FGrid.GetSelectedRow();
    if (row < 0) return;
    auto rows = FGrid.GetRows();
    rows.erase(rows.begin() + row);
    FGrid.SetRows(rows);
  }

private:
  std::optional<Text> Select(TPathDialog::Kind kind, TextView title) const {
    const Text filter = kind == TPathDialog::Kind::OpenFile ? FOptions.FileFilter : Text();
    return SelectPathMethod ? SelectPathMethod({.Ask = kind, .Title = Text(title), .Filter = filter})
                            : std::nullopt;
  }
  bool Accepts(Text& entry) const { return !FOptions.Check || FOptions.Check(entry); }
  void AddChecked(Text entry) {
    if (!entry.empty() && IndexOfText(Entries(), entry) < 0 && Accepts(entry)) Append(entry);
  }
  void Add(const Text& entry) {
    if (IndexOfText(Entries(), entry) < 0) Append(entry);
  }
  void Append(const Text& entry) {
    auto rows = FGrid.GetRows();
    rows.push_back({entry});
    FGrid.SetRows(rows);
  }

  TControl& FGrid;
  const TPathListOptions FOptions;
};

}  // namespace

TControl& AddPathList(PageBuilder& p, TextView property, const TPathListOptions& options) {
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{}};
  const auto list = std::make_shared<TPathList>(grid, options);
  p.Bind(
      property, grid, [list, name = Text(property)](TPMAction& action) { list->Read(LinesOf(action, name)); },
      [list, name = Text(property)](TPMAction& action) { SetLines(action, name, list->Entries()); });
  const auto addButton = [&](bool isThere, TextView caption, void (TPathList::*click)()) {
    if (isThere) p.Add(TControlKind::Button, caption).ButtonClick = [list, click] { (list.get()->*click)(); };
  };
  addButton(options.TakesFiles, u"Files...", &TPathList::AddFile);
  addButton(options.TakesFolders, u"Folder...", &TPathList::AddFolder);
  addButton(options.TakesOthers, u"Other...", &TPathList::AddOther);
  addButton(true, u"Edit", &TPathList::Edit);
  addButton(true, u"Delete", &TPathList::Delete);
  return grid;
}

}  // namespace Orvane
