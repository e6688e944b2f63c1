#include "PlugIns/JavaPackage/Ant/Ant.h"

#include <algorithm>

namespace Orvane::Java {
namespace {

// There is always a row to type into.
std::vector<TGridRow> RowsOf(const TPMAction& action) {
  std::vector<TGridRow> rows;
  for (const Text& line : LinesOf(action, u"Properties")) {
    const size_t sign = std::min(line.find(u'='), line.size());
    rows.push_back({line.substr(0, sign), Copy(line, sign + 2)});
  }
  if (rows.empty()) rows.emplace_back(2);
  return rows;
}

void WriteRows(TPMAction& action, const std::vector<TGridRow>& rows) {
  if (rows == RowsOf(action)) return;  // which leaves lines without "=" as they are
  std::vector<Text> lines;
  for (const TGridRow& row : rows)
    if (row != TGridRow(2)) lines.push_back(Concat({row[0], u"=", row[1]}));
  SetLines(action, u"Properties", lines);
}

void AddRow(TControl& grid) {
  auto rows = grid.GetRows();
  rows.emplace_back(2);
  grid.SetRows(rows);
  grid.SetSelectedRow(int32_t(rows.size()) - 1);
}

// What comes behind the deleted row is selected, or else the last one.
void DeleteRow(TControl& grid) {
  auto rows = grid.GetRows();
  const int32_t row = grid.GetSelectedRow();
  rows.erase(rows.begin() + row);
  if (rows.empty()) rows.emplace_back(2);
  grid.SetRows(rows);
  grid.SetSelectedRow(std::min(row, int32_t(rows.size()) - 1));
}

void AddProperties(PageBuilder& p) {
  TControl& grid = p.Add(TControlKind::Grid, u"Properties");
  grid.Columns = {{u"Property"}, {u"Value"}};
  p.Bind(
      u"Properties", grid, [&grid](TPMAction& action) { grid.SetRows(RowsOf(action)); },
      [&grid](TPMAction& action) { WriteRows(action, grid.GetRows()); });
  TControl& add = p.Add(TControlKind::Button, u"&Add");
  add.ButtonClick = [&grid] { AddRow(grid); };
  TControl& remove = p.Add(TControlKind::Button, u"&Delete");
  remove.ButtonClick = [&grid] { DeleteRow(grid); };
  p.Rule([&] {
    add.IsEnabled = !grid.GetRows().empty() && !grid.GetRows().back()[0].empty();
    remove.IsEnabled = grid.GetSelectedRow() >= 0;
  });
}

}  // namespace

void AntPage(PageBuilder& p) {
  p.Name(u"Ant Options");
  p.Section(u"Ant options");
  p.FileEdit(u"BuildFile", u"Select File", u"XML Files (*.xml)|*.xml|All Files (*.*)|*.*").Caption =
      u"Build file :";
  AddProperties(p);
  p.FileEdit(u"PropFile", u"Select File", u"XML Files (*.xml)|*.xml|Text Files (*.txt)|*.txt|All files|*.*")
      .Caption = u"Property file :";
  p.Edit(u"Targets", u"Targets").Hint = u"separate multiple targets with spaces";
  p.Section(u"Warnings");
  p.Check(u"FailOnWarnings", u"Fail if warnings or error messages are detected in log output");
}

void AntLogPage(PageBuilder& p) {
  p.Name(u"Log Options");
  p.Section(u"Log Options");
  p.Choice(u"LogLevel", {u"Quiet", u"Normal", u"Verbose"}, u"Logging Level :");
  p.Check(u"EmacsFlag", u"Produce logging information without adornments (emacs option)");
  const TControl& writesLog = p.Check(u"OutputToLog", u"Output to log file:");
  TControl& logFile = p.Edit(u"LogFile");
  logFile.ButtonClick = p.Browse(logFile, [](const Text& path) {
    return TPathDialog{.Ask = TPathDialog::Kind::SaveFile,
                       .Title = u"Select File",
                       .DefaultExtension = u".log",
                       .Filter = u"Log Files (*.log)|*.log|Text Files (*.txt)|*.txt|All files (*.*)|*.*",
                       .Path = path};
  });
  p.EnabledWhile(logFile, writesLog);
  const TControl& hasLogger = p.Check(u"CustomLogger", u"Custom logger class: (-logger)");
  p.EnabledWhile(p.Edit(u"LoggerClass"), hasLogger);
}

void AntOptionsPage(PageBuilder& p) {
  p.Name(u"Apache Ant");
  p.FileEdit(u"AntLocation", u"Select File", u"Apache Ant (ant.bat)|ant.bat;ant").Caption = u"Ant location";
}

}  // namespace Orvane::Java
