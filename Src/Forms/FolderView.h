#pragma once

#include "Forms/Dialog.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// A tree of folders, and beside it what is in the chosen one.
class TFolderView {
public:
  // Of files, only those that match the mask are shown.
  TFolderView(TDialog& dialog, TextView mask);
  void SelectFolder(const Text& folder) { Tree.SetText(folder); }
  void SetShowsHidden(bool value);

  struct TItem {
    Text Path;
    bool IsFolder;
    Text Size;  // as users see it; folders have none
  };
  std::vector<TItem> SelectedItems() const;

  std::function<void()> OnFolderChosen, OnItemsChosen;
  TControl &Tree, &List;

private:
  void ListFolder();

  TDialog& FDialog;
  const Text FMask;
  bool FShowsHidden = true;
  std::vector<TItem> FItems;
};

Text SizeInKB(int64_t size);  // "12KB"

}  // namespace Orvane
