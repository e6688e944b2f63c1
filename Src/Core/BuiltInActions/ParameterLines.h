#pragma once

#include "Runtime/Text.h"

#include <functional>

namespace Orvane {

// Parameters as users type them: "Name=Value", a line for each.

template <class List, class Name, class Value>
std::vector<Text> ParameterLines(const List& list, Name name, Value value) {
  std::vector<Text> lines;
  for (auto& parameter : list)
    lines.push_back(Concat({std::invoke(name, *parameter), u"=", std::invoke(value, *parameter)}));
  return lines;
}

// Splits a text that a user has typed. A value with several lines stays whole if it is in `before`.
std::vector<Text> SplitParameters(TextView text, const std::vector<Text>& before);

}  // namespace Orvane
