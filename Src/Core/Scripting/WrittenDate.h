#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

// A date or time as people write it in scripts, in the order of month, day and year where that isn't plain.
std::optional<double> TryWrittenDate(TextView text);

}  // namespace Orvane
