#pragma once

#include "Runtime/Strings.h"

#include <optional>

namespace Orvane {

// The known name that somebody has meant who wrote another one: it differs by a letter or two, not just by a number.
std::optional<Text> FindMeantName(TextView written, const TStrings& known);

}  // namespace Orvane
