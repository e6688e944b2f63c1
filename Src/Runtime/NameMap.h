#pragma once

#include "Runtime/Text.h"

#include <map>
#include <unordered_map>

namespace Orvane {

struct HashIgnoringCase {
  using is_transparent = void;
  size_t operator()(TextView text) const {
    size_t hash = 14695981039346656037u;
    for (char16_t c : text) hash = (hash ^ LowerAscii(c)) * 1099511628211u;
    return hash;
  }
};

struct SameIgnoringCase {
  using is_transparent = void;
  bool operator()(TextView a, TextView b) const { return SameText(a, b); }
};

struct LessIgnoringCase {
  using is_transparent = void;
  bool operator()(TextView a, TextView b) const { return CompareText(a, b) < 0; }
};

struct HashText {
  using is_transparent = void;
  size_t operator()(TextView text) const { return std::hash<TextView>()(text); }
};

// Compares texts as bytes. The library would compare letter by letter, to find out which text comes first.
struct EqualText {
  using is_transparent = void;
  bool operator()(TextView a, TextView b) const { return BytesOf(a) == BytesOf(b); }

private:
  static BytesView BytesOf(TextView text) {
    return {reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t)};
  }
};

// A table by texts such as IDs, which are looked up by views.
template <class Value>
using TextMap = std::unordered_map<Text, Value, HashText, EqualText>;
// A table whose keys are names: "Build" and "BUILD" are one.
template <class Value>
using NameMap = std::unordered_map<Text, Value, HashIgnoringCase, SameIgnoringCase>;
// The same in the order of the names, for what files hold.
template <class Value>
using SortedNameMap = std::map<Text, Value, LessIgnoringCase>;

}  // namespace Orvane
