#include "Forms/PathItems.h"

#include "Forms/Dialog.h"
#include "Forms/PropertyPage.h"
#include "Forms/TextRows.h"
#include "Runtime/Finally.h"

#include <algorithm>

namespace Orvane {

TPathItems::TPathItems(const TControls& controls, char16_t separator)
    : FControls(controls), FSeparator(separator) {
  FControls.List.Columns = {{}};
  FControls.Replace.ButtonClick = [this] { FControls.List.SetCell(Selected(), 0, FControls.Entry.GetText()); };
  FControls.Add.ButtonClick = [this] { AddEntry(); };
  FControls.Delete.ButtonClick = [this] { DeleteItem(); };
  FControls.MoveUp.ButtonClick = [this] { MoveItem(-1); };
  FControls.MoveDown.ButtonClick = [this] { MoveItem(1); };
}

void TPathItems::SetPath(const Text& path) {
  std::vector<Text> items = Split(path, FSeparator);
  if (items.back().empty()) items.pop_back();
  SetTexts(FControls.List, items);
}

Text TPathItems::GetPath() const {
  Text path;
  for (const Text& item : TextsOf(FControls.List)) {
    if (!path.empty()) path += FSeparator;
    path += item;
  }
  return path;
}

void TPathItems::EnableButtons() {
  const int32_t row = FControls.List.GetSelectedRow(), count = int32_t(FControls.List.GetRows().size());
  const bool hasEntry = !FControls.Entry.GetText().empty();
  FControls.Replace.IsEnabled = hasEntry && row >= 0;
  FControls.Add.IsEnabled = hasEntry;
  FControls.Delete.IsEnabled = row >= 0;
  FControls.MoveUp.IsEnabled = row > 0;
  FControls.MoveDown.IsEnabled = row >= 0 && row + 1 < count;
}

void TPathItems::ListChanged() {
  if (!FIsArranging && FControls.List.GetSelectedRow() >= 0)
    FControls.Entry.SetText(FControls.List.GetRows()[Selected()][0]);
}

// An item that the buttons select doesn't change the entry.
void TPathItems::Arrange(const std::vector<Text>& items, int32_t selected) {
  const Finally done([this] { FIsArranging = false; });
  FIsArranging = true;
  SetTexts(FControls.List, items, selected);
}

void TPathItems::AddEntry() {
  std::vector<Text> items = TextsOf(FControls.List);
  if (IndexOfText(items, FControls.Entry.GetText()) >= 0) return Tell(u"You can't add duplicate items");
  items.push_back(FControls.Entry.GetText());
  Arrange(items, FControls.List.GetSelectedRow());
  FControls.Entry.SetText({});
}

void TPathItems::DeleteItem() {
  std::vector<Text> items = TextsOf(FControls.List);
  const int32_t row = FControls.List.GetSelectedRow();
  items.erase(items.begin() + row);
  Arrange(items, std::min(row, int32_t(items.size()) - 1));
}

void TPathItems::MoveItem(int32_t by) {
  std::vector<Text> items = TextsOf(FControls.List);
  const int32_t row = FControls.List.GetSelectedRow();
  std::swap(items[size_t(row)], items[size_t(row + by)]);
  Arrange(items, row + by);
}

}  // namespace Orvane
