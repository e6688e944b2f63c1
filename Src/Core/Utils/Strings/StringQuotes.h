#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Without one pair of quotes, double or single, around it; "" alone stays as it is.
Text StripQuotes(TextView s);

// In one pair of quotes, whether it had some or not; or only when there is a space in it.
Text QuoteString(TextView s, bool onlyIfSpaces = false);        // 'text'
Text DoubleQuoteString(TextView s, bool onlyIfSpaces = false);  // "text"

}  // namespace Orvane
