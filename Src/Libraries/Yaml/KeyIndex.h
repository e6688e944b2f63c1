#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Finds a key's place in a list of keys, which it doesn't keep itself. The keys come from outside: the hash has a
// secret, so that nobody can write a file whose keys all meet in one place.
class TYAMLKeyIndex {
public:
  static constexpr size_t Nowhere = size_t(-1);

  bool IsEmpty() const { return FSlots.empty(); }
  void Clear() { FSlots.clear(); }

  // `keyAt` gives the key at a place.
  template <class KeyAt>
  size_t Find(TextView key, KeyAt keyAt) const {
    for (size_t slot = Hash(key);; slot++) {
      uint32_t place = FSlots[slot & (FSlots.size() - 1)];
      if (place == 0) return Nowhere;
      if (keyAt(place - 1) == key) return place - 1;
    }
  }

  // The last one of `count` keys has been added.
  template <class KeyAt>
  void Add(size_t count, KeyAt keyAt) {
    if (count * 2 <= FSlots.size()) return Put(count - 1, keyAt(count - 1));
    FSlots.assign(RoomFor(count), 0);
    for (size_t place = 0; place < count; place++) Put(place, keyAt(place));
  }

private:
  static size_t Hash(TextView key);
  static size_t RoomFor(size_t count);
  void Put(size_t place, TextView key) {
    size_t slot = Hash(key);
    while (FSlots[slot & (FSlots.size() - 1)] != 0) slot++;
    FSlots[slot & (FSlots.size() - 1)] = uint32_t(place + 1);
  }

  std::vector<uint32_t> FSlots;  // places from 1, 0 where there is none; their number is a power of 2
};

}  // namespace Orvane
