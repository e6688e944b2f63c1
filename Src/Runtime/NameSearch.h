#pragma once

#include "Runtime/Text.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>

// Short lists are searched for names and other texts by these, ignoring case. What is long has a `NameMap`.
namespace Orvane {

// The first item with a name, and null where there is none:
//
//   if (TScriptParam* param = FindNamed(FParams, u"Action", &TScriptParam::Name)) …
//
// In a list of references or pointers it is the object that these lead to.
template <class List, class NameOf>
auto* FindNamed(List& list, TextView name, NameOf nameOf) {
  const auto found =
      std::ranges::find_if(list, [&](auto& item) { return SameText(std::invoke(nameOf, item), name); });
  if constexpr (requires { **found; })
    return found == std::ranges::end(list) ? nullptr : &**found;
  else
    return found == std::ranges::end(list) ? nullptr : &*found;
}

// Where a text stands in a list, from 0; -1 where it doesn't.
template <class List = std::initializer_list<TextView>>
int32_t IndexOfText(const List& list, TextView text) {
  const auto found = std::ranges::find_if(list, [&](TextView each) { return SameText(each, text); });
  return found == std::ranges::end(list) ? -1 : int32_t(found - std::ranges::begin(list));
}
template <class List = std::initializer_list<TextView>>
bool IsOneOf(TextView text, const List& list) {
  return IndexOfText(list, text) >= 0;
}

}  // namespace Orvane
