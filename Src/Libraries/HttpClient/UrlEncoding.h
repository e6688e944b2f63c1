#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Names and values of a query or a form: UTF-8, with "+" for a blank and "%XX" for all but letters, digits, -._~.
Text UrlEncode(TextView text);
Text UrlDecode(TextView text);

// A path with all characters escaped that a request can't carry. What is escaped already stays as it is.
Text EscapePath(TextView path);

}  // namespace Orvane
