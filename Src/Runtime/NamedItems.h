#pragma once

#include "Runtime/NameMap.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Orvane {

// Items in the order of a file, which may have thousands of them and be asked for each by its name. A search
// compares numbers made of the names. An item tells its `Name()`, and by `Is(name)` whether a name finds it.
template <class Item>
class TNamedItems {
public:
  auto begin() const { return FItems.begin(); }
  auto end() const { return FItems.end(); }
  bool IsEmpty() const { return FItems.empty(); }
  Item& Last() { return FItems.back(); }

  const Item* Find(TextView name) const {  // the first of that name, or null
    const uint32_t number = NumberOf(name);
    for (auto at = FNumbers.begin(); (at = std::find(at, FNumbers.end(), number)) != FNumbers.end(); ++at)
      if (const Item& item = FItems[size_t(at - FNumbers.begin())]; item.Is(name)) return &item;
    return nullptr;
  }
  Item* Find(TextView name) { return const_cast<Item*>(std::as_const(*this).Find(name)); }

  Item& Add(Item item) { return Insert(FItems.size(), std::move(item)); }
  Item& Insert(size_t place, Item item) {
    FNumbers.insert(FNumbers.begin() + ptrdiff_t(place), NumberOf(item.Name()));
    return *FItems.insert(FItems.begin() + ptrdiff_t(place), std::move(item));
  }
  bool Erase(TextView name) {  // every item of that name; false where there was none
    bool isErased = false;
    for (const Item* item; (item = Find(name)); isErased = true) {
      const ptrdiff_t place = item - FItems.data();
      FNumbers.erase(FNumbers.begin() + place);
      FItems.erase(FItems.begin() + place);
    }
    return isErased;
  }

private:
  static uint32_t NumberOf(TextView name) { return uint32_t(HashIgnoringCase()(name)); }

  std::vector<Item> FItems;
  std::vector<uint32_t> FNumbers;  // of each item
};

}  // namespace Orvane
