#include "Core/Options/MisspeltNames.h"

#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace Orvane {
namespace {

// How many letters must be put in, left out or replaced to make one name of the other.
size_t CountSlips(TextView a, TextView b) {
  std::vector<size_t> slips(b.size() + 1);  // from the part of `a` that was seen to each beginning of `b`
  std::iota(slips.begin(), slips.end(), size_t(0));
  for (size_t i = 0; i < a.size(); i++) {
    size_t before = std::exchange(slips[0], i + 1);
    for (size_t j = 0; j < b.size(); j++) {
      const size_t replaced = before + (LowerAscii(a[i]) != LowerAscii(b[j]));
      before = slips[j + 1];
      slips[j + 1] = std::min({replaced, before + 1, slips[j] + 1});
    }
  }
  return slips.back();
}

Text WithoutNumbers(TextView name) {
  Text rest(name);
  std::erase_if(rest, IsDigit);
  return rest;
}

// "Path2" isn't a misspelt "Path1".
bool DifferOnlyByNumber(TextView a, TextView b) { return SameText(WithoutNumbers(a), WithoutNumbers(b)); }

}  // namespace

std::optional<Text> FindMeantName(TextView written, const TStrings& known) {
  const auto find = [&](auto fits) {
    const auto found = std::ranges::find_if(known, [&](auto& item) { return fits(item.String); });
    return found != known.end() ? std::optional(found->String) : std::nullopt;
  };
  if (written.starts_with(u'#')) return {};  // somebody wants the line not to count
  if (find([&](TextView name) { return DifferOnlyByNumber(written, name); })) return {};
  const size_t most = std::min<size_t>(2, written.size() / 4);  // short names are often alike
  return find([&](TextView name) { return CountSlips(written, name) <= most; });
}

}  // namespace Orvane
