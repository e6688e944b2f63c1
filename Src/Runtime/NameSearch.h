#pragma once

#include "Runtime/Text.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>

// Short lists are searched for names and other texts by these, ignoring case. What is long has a `NameMap`.
namespace Orvane {

// The place of the first item with a name, from 0; -1 where there is none.
template <class List, class NameOf>
int32_t IndexOfNamed(const List& list, TextView name, NameOf nameOf) {
  const auto found =
      std::ranges::find_if(list, [&](auto& item) { return SameText(std::invoke(nameOf, item), name); });
  return found == std::ranges::end(list) ? -1 : int32_t(found - std::ranges::begin(list));
}

// The item itself, and null where there is none:
//
//   if (TScriptParam* param = FindNamed(FParams, u"Action", &TScriptParam::Name)) …
//
// In a list of references or pointers it is the object that these lead to.
template <class List, class NameOf>
auto* FindNamed(List& list, TextView name, NameOf nameOf) {
  const int32_t index = IndexOfNamed(list, name, nameOf);
  auto found = std::ranges::begin(list) + std::max(index, 0);
  if constexpr (requires { **found; }) return index < 0 ? nullptr : &**found;
  else return index < 0 ? nullptr : &*found;
}

// The same for lists of texts.
template <class List = std::initializer_list<TextView>>
int32_t IndexOfText(const List& list, TextView text) {
  return IndexOfNamed(list, text, std::identity());
}
template <class List = std::initializer_list<TextView>>
bool IsOneOf(TextView text, const List& list) {
  return IndexOfText(list, text) >= 0;
}

}  // namespace Orvane
