#include "Core/Utils/Strings/NaturalSort.h"

#include <algorithm>

namespace Orvane {
namespace {

// Cuts off the run of digits, or of anything else, that the text begins with.
TextView TakeChunk(TextView& text) {
  bool digits = IsDigit(text[0]);
  auto end = std::ranges::find_if(text, [&](char16_t c) { return IsDigit(c) != digits; });
  TextView chunk = text.substr(0, size_t(end - text.begin()));
  text.remove_prefix(chunk.size());
  return chunk;
}

int CompareNumbers(TextView left, TextView right) {
  auto withoutZeros = [](TextView digits) {
    return digits.substr(std::min(digits.find_first_not_of(u'0'), digits.size()));
  };
  TextView a = withoutZeros(left), b = withoutZeros(right);
  if (a.size() != b.size()) return a.size() < b.size() ? -1 : 1;
  if (int order = a.compare(b)) return order;
  return left.size() == right.size() ? 0 : left.size() > right.size() ? -1 : 1;  // the one with more zeros
}

}  // namespace

int XPSortCompareStrings(TextView left, TextView right) {
  if (left.empty() || right.empty()) return int(left.empty()) - int(right.empty());
  while (!left.empty() && !right.empty()) {
    TextView a = TakeChunk(left), b = TakeChunk(right);
    bool aIsNumber = IsDigit(a[0]), bIsNumber = IsDigit(b[0]);
    if (aIsNumber != bIsNumber) return aIsNumber ? -1 : 1;
    if (int order = aIsNumber ? CompareNumbers(a, b) : CompareText(a, b)) return order;
  }
  return int(right.empty()) - int(left.empty());
}

}  // namespace Orvane
