#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

// A pattern or a filter.
class TFileSetPart : public TSerializableObject {
public:
  bool IsPrepared = false;  // its texts have been expanded
};

// The patterns or the filters of a file set, in order; they are what a file holds of the list.
template <class Part> class TFileSetPartList : public TSerializableObject {
public:
  int GetCount() const { return int(FItems.size()); }
  void Clear() { FItems.clear(); }
  const Ref<Part>& operator[](int index) const {
    if (!Contains(index)) throw EListError(Concat({u"List index out of bounds (", IntToText(index), u")"}));
    return FItems[size_t(index)];
  }
  auto begin() const { return FItems.begin(); }
  auto end() const { return FItems.end(); }

  // For scripts. An index outside the list is nothing to delete, and leads to nothing.
  void Delete(int index) {
    if (Contains(index)) FItems.erase(FItems.begin() + index);
  }
  Variant GetItem(int index) const { return Contains(index) ? Variant(FItems[size_t(index)]) : Variant(); }
  int IndexOf(const Variant& part) const {
    auto found = part.IsObject() ? std::ranges::find(FItems, Cast<Part>(part.ToObject())) : FItems.end();
    return found == FItems.end() ? -1 : int(found - FItems.begin());
  }

  void GetChildren(const TSerializeChildProc& proc) const override {
    for (auto& item : FItems) proc(item);
  }
  void AddChildObject(const Ref<TSerializableObject>& child) override {
    if (Ref<Part> part = Cast<Part>(child)) FItems.push_back(std::move(part));
  }

protected:
  Ref<Part> Append(Ref<Part> part) { return FItems.emplace_back(std::move(part)); }

private:
  bool Contains(int index) const { return index >= 0 && index < GetCount(); }

  std::vector<Ref<Part>> FItems;
};

}  // namespace Orvane
