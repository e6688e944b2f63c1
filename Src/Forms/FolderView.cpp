#include "Forms/FolderView.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

namespace Orvane {

Text SizeInKB(int64_t size) { return IntToText(size / 1024) + u"KB"; }

TFolderView::TFolderView(TDialog& dialog, TextView mask)
    : Tree(dialog.Add(TControlKind::FolderTree, {})),
      List(dialog.Add(TControlKind::Grid, {})),
      FDialog(dialog),
      FMask(mask) {
  List.Columns = {{u"Name"}, {u"Size"}};
  Tree.OnChange = [this] {
    ListFolder();
    if (OnFolderChosen) OnFolderChosen();
    FDialog.ApplyRules();
  };
  List.OnChange = [this] {
    if (OnItemsChosen && !List.GetSelectedRows().empty()) OnItemsChosen();
    FDialog.ApplyRules();
  };
}

void TFolderView::SetShowsHidden(bool value) {
  if (std::exchange(FShowsHidden, value) != value) ListFolder();
}

std::vector<TFolderView::TItem> TFolderView::SelectedItems() const {
  std::vector<TItem> items;
  for (size_t row : List.GetSelectedRows()) items.push_back(FItems.at(row));
  return items;
}

// A folder that can't be read is shown empty.
void TFolderView::ListFolder() {
  FItems.clear();
  std::vector<TGridRow> rows;
  const Text folder = Path::WithSeparator(Tree.GetText());
  std::vector<TFileEntry> entries;
  try {
    if (!folder.empty()) entries = FileSystem::List(folder);
  } catch (const EOSError&) {
  }
  for (const TFileEntry& entry : entries) {
    const bool isFolder = entry.IsDirectory();
    if (!entry.IsReachable || (entry.IsHiddenOrSystem() && !FShowsHidden)) continue;
    if (!isFolder && !FileSystem::MatchesMask(entry.Name, FMask)) continue;
    FItems.push_back({folder + entry.Name, isFolder, isFolder ? Text() : SizeInKB(entry.Size)});
    rows.push_back({entry.Name, FItems.back().Size});
  }
  List.SetRows(std::move(rows));
}

}  // namespace Orvane
