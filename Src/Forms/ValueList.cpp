#include "Forms/ValueList.h"

#include "Core/Utils/Strings/NamedValue.h"

namespace Orvane {
namespace {

const TGridRow EmptyRow(2);

// There is always an empty row to type into.
std::vector<TGridRow> ValueRowsOf(const std::vector<Text>& lines) {
  std::vector<TGridRow> rows;
  for (const Text& line : lines) {
    const TNamedValue value(line);
    rows.push_back({value.Name, value.Value});
  }
  if (rows.empty()) rows.push_back(EmptyRow);
  return rows;
}

void AddValueRow(TControl& table) {
  std::vector<TGridRow> rows = table.GetRows();
  rows.push_back(EmptyRow);
  table.SetRows(rows);
  table.SetSelectedRow(int32_t(rows.size()) - 1);
}

void DeleteValueRow(TControl& table) {
  const int32_t row = table.GetSelectedRow();
  if (row < 0) return;
  std::vector<TGridRow> rows = table.GetRows();
  rows.erase(rows.begin() + row);
  if (rows.empty()) rows.push_back(EmptyRow);
  table.SetRows(rows);
  table.SetSelectedRow(std::min(row, int32_t(rows.size()) - 1));
}

}  // namespace

void ShowValues(TControl& table, const std::vector<Text>& lines) { table.SetRows(ValueRowsOf(lines)); }

void TakeValues(const TControl& table, std::vector<Text>& lines) {
  if (table.GetRows() == ValueRowsOf(lines)) return;
  lines.clear();
  for (const TGridRow& row : table.GetRows())
    if (row != EmptyRow) lines.push_back(Concat({row[0], u"=", row[1]}));
}

// Pages and dialogs take controls and rules in the same way.
template <class Form> static TControl& AddValueTableTo(Form& form, TextView caption, TextView nameTitle) {
  TControl& table = form.Add(TControlKind::Grid, caption);
  table.Columns = {{Text(nameTitle)}, {u"Value"}};
  ShowValues(table, {});
  TControl& add = form.Add(TControlKind::Button, u"&Add");
  add.ButtonClick = [&table] { AddValueRow(table); };
  TControl& remove = form.Add(TControlKind::Button, u"&Delete");
  remove.ButtonClick = [&table] { DeleteValueRow(table); };
  form.Rule([&] {
    const auto& rows = table.GetRows();
    const int32_t row = table.GetSelectedRow();
    add.IsEnabled = !rows.back()[0].empty();
    remove.IsEnabled = row > 0 || (row == 0 && !rows[0][0].empty());
  });
  return table;
}

TControl& AddValueTable(PageBuilder& p, TextView caption, TextView nameTitle) {
  return AddValueTableTo(p, caption, nameTitle);
}
TControl& AddValueTable(TDialog& dialog, TextView nameTitle) { return AddValueTableTo(dialog, {}, nameTitle); }

TControl& AddValueList(PageBuilder& p, TextView property, TextView caption) {
  TControl& table = AddValueTable(p, caption);
  const Text name(property);
  p.Bind(
      property, table, [&table, name](TPMAction& action) { ShowValues(table, LinesOf(action, name)); },
      [&table, name](TPMAction& action) {
        std::vector<Text> lines = LinesOf(action, name);
        TakeValues(table, lines);
        SetLines(action, name, lines);
      });
  return table;
}

}  // namespace Orvane
