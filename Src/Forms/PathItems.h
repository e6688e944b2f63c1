#pragma once

#include "Forms/Control.h"

namespace Orvane {

// Works the controls that edit a text such as "/a;/b" as an ordered list, on a page or in a dialog. The page
// or dialog calls ListChanged, and must live longer than this object.
class TPathItems {
public:
  struct TControls {
    TControl &List, &Entry, &Replace, &Add, &Delete, &MoveUp, &MoveDown;
  };
  TPathItems(const TControls& controls, char16_t separator);
  TPathItems(const TPathItems&) = delete;

  void SetPath(const Text& path);  // a separator at the end has no item behind it
  Text GetPath() const;            // without empty items at its beginning

  void ListChanged();  // the item that the user has clicked on can be edited
  void EnableButtons();

private:
  size_t Selected() const { return size_t(FControls.List.GetSelectedRow()); }
  void Arrange(const std::vector<Text>& items, int32_t selected);
  void AddEntry();
  void DeleteItem();
  void MoveItem(int32_t by);

  const TControls FControls;
  const char16_t FSeparator;
  bool FIsArranging = false;
};

}  // namespace Orvane
