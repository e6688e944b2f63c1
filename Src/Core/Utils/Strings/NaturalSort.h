#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The order of names in file lists: numbers by their value, letters ignoring case, and a name that ends
// behind those that go on: "file2", "file10", "file". Negative, 0 or positive.
int XPSortCompareStrings(TextView left, TextView right);

}  // namespace Orvane
