#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

// Times as other programs write them, found anywhere in a text; 0 when there is none.
TDateTime StrUTCDateToDateTime(TextView s);  // "2026-03-07T09:05:01.25+01:00", as it stands: the offset isn't applied
int StrUTCTimeToTime(TextView s);            // "09:05:01.25" in milliseconds

}  // namespace Orvane
