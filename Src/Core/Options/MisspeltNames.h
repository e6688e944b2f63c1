#pragma once

#include "Runtime/Strings.h"

#include <optional>

namespace Orvane {

// The known name that somebody has meant who wrote another one: they differ by a letter or two, not by a number.
std::optional<Text> FindMeantName(TextView written, const TStrings& known);

}  // namespace Orvane
