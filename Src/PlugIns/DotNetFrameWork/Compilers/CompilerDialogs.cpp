#include "PlugIns/DotNetFrameWork/Compilers/CompilerDialogs.h"

#include "Core/Utils/Values/CodePages.h"
#include "Forms/ValueList.h"
#include "Runtime/Numbers.h"

namespace Orvane::DotNet {

void PickCodePage(Text& codePage) {
  auto dialog = Make<TDialog>(u"Choose a Code page");
  TControl& list = dialog->Add(TControlKind::List, u"Available code pages");
  std::vector<Text> items;
  for (const int each : TUnicodeUtils::GetCodePages())
    items.push_back(Concat({IntToText(each), u" - ", TUnicodeUtils::CodePageToString(each)}));
  list.SetItems(items);
  while (ShowDialog(*dialog)) {
    const Text& chosen = list.GetText();
    if (!chosen.empty()) {
      codePage = chosen.substr(0, chosen.find(u' '));
      return;
    }
    Tell(u"Please select a code page.");
  }
}

void EditResourceList(Text& list, TextView caption, TextView fileFilter) {
  auto dialog = Make<TDialog>(Text(caption));
  TControl& table = AddValueTable(*dialog, u"Resource File");
  table.Columns[1].Caption = u"Identifier (optional)";
  if (!list.empty()) ShowValues(table, Split(list, u','));
  table.CellButtonClick = [&table, filter = Text(fileFilter)](size_t row) {
    const TPathDialog browse{.Ask = TPathDialog::Kind::OpenFile,
                             .Title = u"Select File",
                             .Filter = filter,
                             .Path = table.GetRows()[row][0]};
    if (auto file = SelectPath(browse)) table.SetCell(row, 0, *file);
  };
  if (!ShowDialog(*dialog)) return;
  std::vector<Text> entries;
  for (const TGridRow& row : table.GetRows())
    if (!row[0].empty()) entries.push_back(row[1].empty() ? row[0] : Concat({row[0], u"=", row[1]}));
  list = Join(entries, u",");
}

}  // namespace Orvane::DotNet
