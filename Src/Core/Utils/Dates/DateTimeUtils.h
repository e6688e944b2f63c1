#pragma once

#include "Runtime/DateTime.h"

namespace Orvane {

struct TDateTimeUtils {
  static TDateTime UtcNow() { return Orvane::UtcNow(); }
  static TDateTime UtcToday();

  // "2015-03-01T13:05:09.007Z"; a local time ends in its distance from UTC instead: "+02:00".
  static Text DateToISO8601(TDateTime date, bool inputIsUtc);

  // Reads a date that is written exactly as the format says: y yy yyyy M MM d dd h hh n nn s ss, in this
  // letter case; all else stands for itself. Short years lie around `now`: none is later than `pivotYear`,
  // which counts from the current year when it is below 100.
  static std::optional<TDateTime> TryStrToDateExact(TextView text, TextView format, int pivotYear,
                                                    TDateTime now = Now());
  // The parts of such a format: runs of one pattern letter, and what lies between them.
  static std::vector<TextView> TokenizeFormat(TextView format);

  // Reads the longest number within these limits at the position `pos`, and moves behind it.
  static bool ReadDigitString(TextView text, size_t& pos, int& value, int max, int min, size_t maxLen,
                              size_t minLen);
};

}  // namespace Orvane
