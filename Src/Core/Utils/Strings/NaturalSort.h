#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The order of names in file lists: numbers by their value, letters ignoring case, and a name before those that go
// on: "1.9", "1.10", "1.10.1". An empty text is the last. Negative, 0 or positive.
int XPSortCompareStrings(TextView left, TextView right);

}  // namespace Orvane
