#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// A text that is put together and then repaired in place.
class TOrvaneStringBuilder {
public:
  TOrvaneStringBuilder() = default;
  explicit TOrvaneStringBuilder(TextView text) : FText(text) {}

  TOrvaneStringBuilder& Append(TextView text) { return FText += text, *this; }
  size_t GetLength() const { return FText.size(); }
  const Text& ToString() const { return FText; }

  // Every occurrence, ignoring case; or only those wholly in a range, which begins at an offset from 0.
  TOrvaneStringBuilder& ReplaceNoCase(TextView oldValue, TextView newValue);
  TOrvaneStringBuilder& ReplaceNoCase(TextView oldValue, TextView newValue, int startIndex, int count);

private:
  Text FText;
};

}  // namespace Orvane
