#pragma once

#include "Core/Utils/Types.h"

namespace Orvane {

// Without one pair of quotes, double or single, around it; "" alone stays as it is.
Text StripQuotes(TextView s);

// In one pair of quotes, whether it had some or not; or only when there is a space in it.
Text QuoteString(TextView s, bool onlyIfSpaces = false);        // 'text'
Text DoubleQuoteString(TextView s, bool onlyIfSpaces = false);  // "text"

// A file's name as an argument of a command line, whatever is in it: in double quotes as programs read them here,
// in single ones as a shell reads them.
Text QuotedFileName(TextView path, TFileSetQuoteType quoting);

}  // namespace Orvane
