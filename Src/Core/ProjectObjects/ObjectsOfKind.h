#pragma once

#include "Core/ProjectObjects/ProjectObject.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

// Some project objects of one kind, as a list that can be handed on. Each kind names its own for scripts.
template <class T>
class TObjectsOfKind : public TPMInterfacedDispatchWrapper {
public:
  TObjectsOfKind() = default;
  // Takes the objects whose types are named, with commas between the names. Without any name, it takes all.
  TObjectsOfKind(const std::vector<Ref<TProjectObject>>& objects, TextView types) {
    TStrings wanted;
    wanted.SetCommaText(types);
    for (auto& object : objects)
      if (auto item = Cast<T>(object); item && (wanted.IsEmpty() || wanted.Contains(item->TypeName())))
        Add(item);
  }

  void Add(const Ref<T>& item) { FItems.push_back(item); }

  int GetCount() const { return int(FItems.size()); }
  Ref<T> GetItem(int index) const {  // raises EListError outside the list
    if (size_t(index) >= FItems.size()) RaiseNoSuchObject(index);
    return FItems[size_t(index)];
  }
  int IndexOfName(TextView name) const {  // -1: there is none
    return IndexOfNamed(FItems, name, &T::GetName);
  }
  Ref<T> FindByName(const Text& name) const {
    int index = IndexOfName(name);
    return index < 0 ? nullptr : GetItem(index);
  }
  auto begin() const { return FItems.begin(); }
  auto end() const { return FItems.end(); }

private:
  std::vector<Ref<T>> FItems;
};

}  // namespace Orvane
