#include "Core/BuiltInActions/ParameterLines.h"

#include <algorithm>

namespace Orvane {

// The length of the parameter at the beginning of the text.
static size_t LengthOfFirst(TextView text, const std::vector<Text>& before) {
  const auto stands = [&](const Text& known) {
    if (!text.starts_with(known)) return false;
    const TextView rest = text.substr(known.size());
    return rest.empty() || rest.starts_with(CrLf);
  };
  const auto known = std::ranges::find_if(before, stands);
  return known == before.end() ? std::min(text.find_first_of(u"\r\n"), text.size()) : known->size();
}

std::vector<Text> SplitParameters(TextView text, const std::vector<Text>& before) {
  std::vector<Text> parameters;
  while (!text.empty()) {
    const size_t length = LengthOfFirst(text, before);
    if (length > 0) parameters.emplace_back(text.substr(0, length));
    text.remove_prefix(length);
    text.remove_prefix(std::min(text.find_first_not_of(u"\r\n"), text.size()));
  }
  return parameters;
}

}  // namespace Orvane
