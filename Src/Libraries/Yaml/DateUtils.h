#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

// Moments as ISO 8601 texts: "2024-01-05T10:20:30.500+01:00". The value 0 is the empty text. A text without a time
// zone is local time.
struct TYAMLDateUtils {
  static Text LocalDateToISO8601Str(TDateTime value);
  static Text UTCDateToISO8601Str(TDateTime value);
  static TDateTime ISO8601StrToLocalDateTime(TextView text);
  static TDateTime ISO8601StrToUTCDateTime(TextView text);
};

}  // namespace Orvane
