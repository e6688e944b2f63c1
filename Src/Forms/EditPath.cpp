#include "Forms/EditPath.h"

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Forms/TextRows.h"
#include "Runtime/Finally.h"

#include <algorithm>

namespace Orvane {
namespace {

class TPMPathEdit : public TDialog {
public:
  TPMPathEdit(const Ref<TPMAction>& action, const TPathEditor& editor)
      : TDialog(editor.Caption, editor.HelpContext),
        FEditor(editor),
        FList(Add(TControlKind::Grid, editor.Title)),
        FEntry(Add(TControlKind::Edit, {})),
        FReplace(AddButton(u"Replace", [this] { FList.SetCell(Selected(), 0, FEntry.GetText()); })),
        FAdd(AddButton(u"Add", [this] { AddEntry(); })),
        FDelete(AddButton(u"Delete", [this] { DeleteItem(); })),
        FMoveUp(AddButton(u"Move Up", [this] { MoveItem(-1); })),
        FMoveDown(AddButton(u"Move Down", [this] { MoveItem(1); })) {
    FList.Columns = {{}};
    FList.OnChange = [this] { ListChanged(); };
    if (editor.Options != TPMPathEditOptions::NoButton) FEntry.ButtonClick = [this] { Browse(); };
    if (action) FEntry.HintOfText = [this, action] { return action->ExpandText(FEntry.GetText()).Shown(); };
    Rule([this] { EnableButtons(); });
  }

  // A separator at the end has no item behind it.
  void SetSearchPath(const Text& path) {
    std::vector<Text> items = Split(path, FEditor.Separator);
    if (items.back().empty()) items.pop_back();
    SetTexts(FList, items);
  }
  // Empty items at the beginning go.
  Text GetSearchPath() const {
    Text path;
    for (const Text& item : TextsOf(FList)) {
      if (!path.empty()) path += FEditor.Separator;
      path += item;
    }
    return path;
  }

private:
  size_t Selected() const { return size_t(FList.GetSelectedRow()); }
  void EnableButtons() {
    const int32_t row = FList.GetSelectedRow(), count = int32_t(FList.GetRows().size());
    const bool hasEntry = !FEntry.GetText().empty();
    FReplace.IsEnabled = hasEntry && row >= 0;
    FAdd.IsEnabled = hasEntry;
    FDelete.IsEnabled = row >= 0;
    FMoveUp.IsEnabled = row > 0;
    FMoveDown.IsEnabled = row >= 0 && row + 1 < count;
  }

  // What the user clicks on can be edited; what the buttons select leaves the entry alone.
  void ListChanged() {
    if (!FIsArranging && FList.GetSelectedRow() >= 0) FEntry.SetText(FList.GetRows()[Selected()][0]);
    ApplyRules();
  }
  void Arrange(const std::vector<Text>& items, int32_t selected) {
    const Finally done([this] { FIsArranging = false; });
    FIsArranging = true;
    SetTexts(FList, items, selected);
  }

  void AddEntry() {
    std::vector<Text> items = TextsOf(FList);
    if (IndexOfText(items, FEntry.GetText()) >= 0) return Tell(u"You can't add duplicate items");
    items.push_back(FEntry.GetText());
    Arrange(items, FList.GetSelectedRow());
    FEntry.SetText({});
  }
  void DeleteItem() {
    std::vector<Text> items = TextsOf(FList);
    const int32_t row = FList.GetSelectedRow();
    items.erase(items.begin() + row);
    Arrange(items, std::min(row, int32_t(items.size()) - 1));
  }
  void MoveItem(int32_t by) {
    std::vector<Text> items = TextsOf(FList);
    const int32_t row = FList.GetSelectedRow();
    std::swap(items[size_t(row)], items[size_t(row + by)]);
    Arrange(items, row + by);
  }

  void Browse() {
    const bool asksForFile = FEditor.Options == TPMPathEditOptions::poSelectFile;
    const TPathDialog dialog{.Ask = asksForFile ? TPathDialog::Kind::OpenFile : TPathDialog::Kind::Folder,
                             .Title = asksForFile ? u"Select File" : u"Select Directory",
                             .Filter = asksForFile ? FEditor.FileFilter : Text(),
                             .Path = FEntry.GetText()};
    if (auto chosen = SelectPathMethod ? SelectPathMethod(dialog) : std::nullopt) FEntry.SetText(*chosen);
  }

  const TPathEditor FEditor;
  TControl &FList, &FEntry, &FReplace, &FAdd, &FDelete, &FMoveUp, &FMoveDown;
  bool FIsArranging = false;
};

}  // namespace

bool EditPath(const Ref<TPMAction>& action, Text& path, const TPathEditor& editor) {
  auto dialog = Make<TPMPathEdit>(action, editor);
  dialog->SetSearchPath(path);
  if (!ShowDialog(*dialog)) return false;
  path = dialog->GetSearchPath();
  return true;
}

TControl& AddPathEdit(PageBuilder& p, TextView property, TextView caption, const TPathEditor& editor) {
  TControl& control = p.Edit(property, caption);
  control.ButtonClick = [&page = p.Page(), &control, editor] {
    Text path = control.GetText();
    if (EditPath(page.GetAction(), path, editor)) control.SetText(path);
  };
  return control;
}

}  // namespace Orvane
