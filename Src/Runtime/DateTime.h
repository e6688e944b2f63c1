#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

// A moment or a duration: days since 1899-12-30, the time of day as the fraction. A type of its own only so that
// variants, properties and formats can tell it from other numbers.
struct TDateTime {
  double Value = 0;

  constexpr TDateTime() = default;
  constexpr TDateTime(double value) : Value(value) {}
  constexpr operator double() const { return Value; }
};

inline constexpr double UnixEpoch = 25569;  // 1970-01-01
inline constexpr int64_t MillisecondsPerDay = 86'400'000;

struct DateParts {
  int Year = 1899, Month = 12, Day = 30;
  int Hour = 0, Minute = 0, Second = 0, Millisecond = 0;
};

DateParts DecodeDateTime(TDateTime value);            // rounded to whole milliseconds first
TDateTime EncodeDateTime(const DateParts& parts);     // raises EConvertError for a date that doesn't exist
std::optional<TDateTime> TryEncodeDateTime(const DateParts& parts);
int DaysInMonth(int year, int month);
int DayOfWeek(TDateTime value);  // Sunday is 0

TDateTime Now();     // local time, to the millisecond
TDateTime UtcNow();
TDateTime FromUnixTime(int64_t seconds, int64_t nanoseconds = 0);  // in UTC
int64_t ToUnixMilliseconds(TDateTime utc);
int UtcOffset(TDateTime local);  // minutes east of UTC at that moment of local time
TDateTime ToUtc(TDateTime local);
TDateTime ToLocal(TDateTime utc);

// One fixed form for all: "2026-03-07 09:05:01", the date alone at midnight. The reader takes a date, a time, or
// both with a blank or a "T" between them.
Text DateTimeToText(TDateTime value);
std::optional<TDateTime> TryDateTime(TextView text);
TDateTime TextToDateTime(TextView text);

// By a pattern: yy yyyy m mm mmm mmmm d dd ddd dddd h hh n nn s ss z zzz am/pm a/p ampm, "/" and ":" as
// separators, 'quoted' text; c is the fixed form, ddddd its date, t and tt the time without and with seconds. m
// behind an h means minutes. An empty pattern is the fixed form.
Text FormatDateTime(TextView pattern, TDateTime value);

}  // namespace Orvane
