#pragma once

#include "Runtime/Strings.h"

namespace Orvane {

// Names with their objects, as one part of the system hands them to another.
class TInterfacedStringList : public TStrings {
public:
  void Delete(int index) {  // an index outside the list is passed over
    if (index >= 0 && index < GetCount()) TStrings::Delete(index);
  }
  void Remove(const TObject* object) {
    if (object) Delete(IndexOfObject(object));
  }
};

}  // namespace Orvane
