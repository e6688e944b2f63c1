#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

// The parts of a package lie in plain vectors, in the order of its file, and have names. What is found or
// added moves when the vector grows.

template <class List>
auto* FindNamed(List& list, TextView name) {
  return FindNamed(list, name, [](auto& part) -> const Text& { return part.Name; });
}

// The name, or else the first of "name1", "name2", … that is free.
template <class List>
Text FreeName(const List& list, TextView name) {
  Text free(name);
  for (int i = 1; FindNamed(list, free); i++) free = Concat({name, IntToText(i)});
  return free;
}

// Adds a part, under a name that is free.
template <class Part>
Part& AddNamed(std::vector<Part>& list, TextView name, Part part = Part()) {
  part.Name = FreeName(list, name);
  return list.emplace_back(std::move(part));
}

// Inserts a part, and raises when its name is taken. Behind the last index it is appended.
template <class Part>
Part& InsertNamed(std::vector<Part>& list, size_t index, Part part) {
  if (FindNamed(list, part.Name))
    throw Exception(Concat({Part::Kind, u" : ", part.Name, u" - already exists!"}));
  return *list.insert(list.begin() + ptrdiff_t(std::min(index, list.size())), std::move(part));
}

}  // namespace Orvane
