#include "Forms/TextRows.h"

#include <algorithm>

namespace Orvane {

std::vector<Text> TextsOf(const TControl& grid) {
  std::vector<Text> texts;
  for (const TGridRow& row : grid.GetRows()) texts.push_back(row[0]);
  return texts;
}

void SetTexts(TControl& grid, const std::vector<Text>& texts, int32_t selectedRow) {
  std::vector<TGridRow> rows;
  for (const Text& text : texts) rows.push_back({text});
  grid.SetRows(std::move(rows));
  grid.SetSelectedRow(selectedRow);
}

void DeleteSelectedRows(TControl& grid) {
  std::vector<TGridRow> rows;
  for (size_t i = 0; i < grid.GetRows().size(); i++)
    if (!std::ranges::binary_search(grid.GetSelectedRows(), i)) rows.push_back(grid.GetRows()[i]);
  grid.SetRows(std::move(rows));
}

}  // namespace Orvane
