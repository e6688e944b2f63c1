#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

// Times as other programs write them, found anywhere in a text; 0 when there is none.
// "2026-03-07T09:05:01.25+01:00" as it stands: the offset isn't applied.
TDateTime StrUTCDateToDateTime(TextView s);
// "09:05:01.25" in milliseconds.
int StrUTCTimeToTime(TextView s);

}  // namespace Orvane
