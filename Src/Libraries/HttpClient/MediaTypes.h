#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The media type for a file's name, by its extension. Types that the registry store gives for extensions go before
// the built-in ones.
Text MediaTypeOf(TextView fileName);

}  // namespace Orvane
