#include "Forms/Control.h"

#include "Runtime/LineBreaks.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

Text TControl::Fitted(const Text& value) const {
  if (Kind == TControlKind::Spin) return IntToText(std::clamp(TryInt(value).value_or(Least), Least, Most));
  if (Kind == TControlKind::List && std::ranges::find(FItems, value) == FItems.end()) return {};
  if (Kind == TControlKind::Memo) return WithLineBreaks(value, CrLf);  // as in projects
  return value;
}

void TControl::SetText(const Text& value) {
  const Text text = Fitted(value);
  if (text == FText) return;
  FText = text;
  Changed();
}

void TControl::SetChecked(bool value) {
  if (value == FIsChecked && !FIsUndecided) return;
  FIsChecked = value;
  FIsUndecided = false;
  Changed();
}

void TControl::SetItems(std::vector<Text> value) {
  FItems = std::move(value);
  FCheckedItems.assign(FItems.size(), false);
  FText.clear();
}

int32_t TControl::GetItemIndex() const {
  auto found = std::ranges::find(FItems, FText);
  return found == FItems.end() ? -1 : int32_t(found - FItems.begin());
}

void TControl::SetItemIndex(int32_t value) {
  SetText(value >= 0 && size_t(value) < FItems.size() ? FItems[size_t(value)] : Text());
}

void TControl::SetItemChecked(size_t index, bool value) {
  if (FCheckedItems.at(index) == value) return;
  FCheckedItems[index] = value;
  Changed();
}

void TControl::SetRows(std::vector<TGridRow> value) {
  FRows = std::move(value);
  FSelectedRows.clear();
  Changed();
}

void TControl::SetCell(size_t row, size_t column, const Text& value) {
  Text& cell = FRows.at(row).at(column);
  if (cell == value) return;
  cell = value;
  Changed();
}

void TControl::SetSelectedRow(int32_t value) {
  SetSelectedRows(value < 0 ? std::vector<size_t>() : std::vector{size_t(value)});
}

void TControl::SetSelectedRows(std::vector<size_t> value) {
  std::ranges::sort(value);
  if (value == FSelectedRows) return;
  FSelectedRows = std::move(value);
  Changed();
}

}  // namespace Orvane
