#include "Forms/PathList.h"

#include "Core/Scripting/UIFunctions.h"
#include "Forms/Dialog.h"
#include "Forms/TextRows.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

class TPathList {
public:
  TPathList(TControl& grid, const TPathListOptions& options) : FGrid(grid), FOptions(options) {}

  void Read(TPMAction& action, TextView property) {
    FAction = Ref<TPMAction>(&action);
    SetTexts(FGrid, EntriesOf(action, property));
  }
  void Write(TPMAction& action, TextView property) const {
    const std::vector<Text> entries = TextsOf(FGrid);
    if (!FOptions.IsCommaText) return SetLines(action, property, entries);
    if (entries == EntriesOf(action, property)) return;  // the user may have written it in another way
    TStrings list;
    for (const Text& entry : entries) list.Add(entry);
    action.GetClass().PropertyNamed(property).SetText(action, list.GetCommaText());
  }

  void AddFiles() {
    for (const Text& file : SelectFiles(u"Select File", FOptions.FileFilter)) AddChecked(file);
  }
  void AddFolder() {
    const auto folder = TUIFunctions::BrowseForDirectory(FAction.Get(), {}, FOptions.FolderTitle);
    if (!folder) return;
    const Text entry = Path::WithSeparator(*folder) + FOptions.FolderMask;
    if (IndexOfText(TextsOf(FGrid), entry) < 0) Append(entry);
  }
  void AddOther() {
    if (auto entry = AskForText(FOptions.OtherTitle, FOptions.OtherPrompt, FOptions.OtherProposal))
      AddChecked(*entry);
  }
  // Puts the new text at the end; an empty text only deletes the old one.
  void Edit() {
    const int32_t row = FGrid.GetSelectedRow();
    if (row < 0) return;
    auto entry = AskForText(u"Edit value", u"New value:", FGrid.GetRows()[size_t(row)][0]);
    if (!entry || !Accepts(*entry)) return;
    std::vector<Text> entries = TextsOf(FGrid);
    entries.erase(entries.begin() + row);
    if (!entry->empty()) entries.push_back(*entry);
    SetTexts(FGrid, entries, entry->empty() ? -1 : int32_t(entries.size()) - 1);
  }
  void Delete() { DeleteSelectedRows(FGrid); }

private:
  std::vector<Text> EntriesOf(TPMAction& action, TextView property) const {
    if (!FOptions.IsCommaText) return LinesOf(action, property);
    TStrings list;
    list.SetCommaText(action.GetClass().PropertyNamed(property).GetText(action));
    return list.Texts();
  }
  bool Accepts(Text& entry) const { return !FOptions.Check || FOptions.Check(entry); }
  void AddChecked(Text entry) {
    if (!entry.empty() && IndexOfText(TextsOf(FGrid), entry) < 0 && Accepts(entry)) Append(entry);
  }
  void Append(const Text& entry) {
    std::vector<Text> entries = TextsOf(FGrid);
    entries.push_back(entry);
    SetTexts(FGrid, entries);
  }

  Ref<TPMAction> FAction;
  TControl& FGrid;
  const TPathListOptions FOptions;
};

}  // namespace

TControl& AddPathList(PageBuilder& p, TextView property, const TPathListOptions& options) {
  TControl& grid = p.Add(TControlKind::Grid, {});
  grid.Columns = {{}};
  const auto list = std::make_shared<TPathList>(grid, options);
  p.Bind(
      property, grid, [list, name = Text(property)](TPMAction& action) { list->Read(action, name); },
      [list, name = Text(property)](TPMAction& action) { list->Write(action, name); });
  const auto addButton = [&](bool isThere, TextView caption, void (TPathList::*click)()) {
    if (isThere) p.Add(TControlKind::Button, caption).ButtonClick = [list, click] { (list.get()->*click)(); };
  };
  addButton(options.TakesFiles, u"Files...", &TPathList::AddFiles);
  addButton(options.TakesFolders, options.FolderCaption, &TPathList::AddFolder);
  addButton(options.TakesOthers, options.OtherCaption, &TPathList::AddOther);
  addButton(true, u"Edit", &TPathList::Edit);
  addButton(true, u"Delete", &TPathList::Delete);
  return grid;
}

}  // namespace Orvane
