#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

enum class TControlKind {
  Section,    // a heading with a rule beside it; radio buttons below one heading exclude each other
  Note,       // a text that only says something
  Edit, Memo, Password,
  Check, Radio,
  List,       // one of its items, or none
  Combo,      // the same, but other texts can be typed as well
  CheckList,  // some of its items
  Spin,       // a number
  DateTime,   // "2026-03-07 09:05:01"
  Grid,       // rows of cells
  FolderTree,  // the folders of this machine; its text is the chosen one
  Button
};

struct TGridColumn {
  enum class Cells { Text, Tick, List };  // a ticked cell holds "True"
  Text Caption;
  Cells Kind = Cells::Text;
  std::vector<Text> Items = {};  // what a list offers
};
using TGridRow = std::vector<Text>;  // a text for each column

// A control of a page or a dialog, without a window: a designer draws it, and tests use it as a person would.
//
// What is set from code has the effects of what a person does, if it changes anything. Only new lists tell nobody.
class TControl : public TObject {
public:
  TControl(TControlKind kind, Text caption, int32_t group)
      : Kind(kind), Group(group), Caption(std::move(caption)) {}

  const TControlKind Kind;
  const int32_t Group;  // the section it is in
  Text Caption, Hint;
  std::function<Text()> HintOfText;  // in place of the hint while it has a text; an error is shown as such
  bool IsVisible = true;
  bool IsEnabled = true;

  // ---- What it shows ----

  const Text& GetText() const { return FText; }  // of lists, the chosen item; of a spin box, its number
  void SetText(const Text& value);
  // What it would show of a text: spin boxes have limits, lists their items, and memos CR LF.
  Text Fitted(const Text& value) const;
  bool GetChecked() const { return FIsChecked; }
  void SetChecked(bool value);
  // For a tick box that is neither ticked nor clear until the first click.
  bool GetUndecided() const { return FIsUndecided; }
  void SetUndecided() { FIsUndecided = true; }

  const std::vector<Text>& GetItems() const { return FItems; }
  void SetItems(std::vector<Text> value);  // nothing is chosen then
  int32_t GetItemIndex() const;            // -1: none
  void SetItemIndex(int32_t value);
  const std::vector<bool>& GetCheckedItems() const { return FCheckedItems; }
  void SetItemChecked(size_t index, bool value);

  int64_t Least = 0, Most = INT32_MAX;  // of a spin box

  // ---- Grids ----

  std::vector<TGridColumn> Columns;
  const std::vector<TGridRow>& GetRows() const { return FRows; }
  void SetRows(std::vector<TGridRow> value);  // none is selected then
  void SetCell(size_t row, size_t column, const Text& value);
  int32_t GetSelectedRow() const { return FSelectedRows.empty() ? -1 : int32_t(FSelectedRows[0]); }  // -1: none
  void SetSelectedRow(int32_t value);
  const std::vector<size_t>& GetSelectedRows() const { return FSelectedRows; }  // from the top down
  void SetSelectedRows(std::vector<size_t> value);
  std::function<void(size_t row)> CellButtonClick;  // none: its cells have no buttons
  std::function<void()> EndEditing;  // whoever draws the grid puts what is still being typed into its cell

  // What the control's buttons do, such as browsing for a file. A button without a function isn't there.
  std::function<void()> ButtonClick, SecondButtonClick;
  std::function<void()> OnChange;  // set by its page or dialog: a designer puts its own around that one

private:
  void Changed() {
    if (OnChange) OnChange();
  }

  Text FText;
  bool FIsChecked = false, FIsUndecided = false;
  std::vector<Text> FItems;
  std::vector<bool> FCheckedItems;
  std::vector<TGridRow> FRows;
  std::vector<size_t> FSelectedRows;
};

}  // namespace Orvane
