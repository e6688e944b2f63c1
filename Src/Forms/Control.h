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
  Button
};

// A control of a page or a dialog, without a window: a designer draws it, and tests use it as a person would.
//
// What is set from code has the effects of what a person does, if it changes anything; only of lists nobody is told.
class TControl : public TObject {
public:
  TControl(TControlKind kind, Text caption, int32_t group)
      : Kind(kind), Group(group), Caption(std::move(caption)) {}

  const TControlKind Kind;
  const int32_t Group;  // the section it is in
  Text Caption, Hint;
  bool IsVisible = true;
  bool IsEnabled = true;

  // ---- What it shows ----

  const Text& GetText() const { return FText; }  // of lists, the chosen item; of a spin box, its number
  void SetText(const Text& value);
  bool GetChecked() const { return FIsChecked; }
  void SetChecked(bool value);

  const std::vector<Text>& GetItems() const { return FItems; }
  void SetItems(std::vector<Text> value);  // nothing is chosen then
  int32_t GetItemIndex() const;            // -1: none
  void SetItemIndex(int32_t value);
  const std::vector<bool>& GetCheckedItems() const { return FCheckedItems; }
  void SetItemChecked(size_t index, bool value);

  int64_t Least = 0, Most = INT32_MAX;  // of a spin box

  // What the button does that belongs to it: to browse for a file, say. None: it has no button.
  std::function<void()> ButtonClick;
  std::function<void()> OnChange;

private:
  void Changed() {
    if (OnChange) OnChange();
  }

  Text FText;
  bool FIsChecked = false;
  std::vector<Text> FItems;
  std::vector<bool> FCheckedItems;
};

}  // namespace Orvane
