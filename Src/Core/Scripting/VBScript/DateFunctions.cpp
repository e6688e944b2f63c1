#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Runtime/NameSearch.h"

#include <algorithm>
#include <cmath>

// The functions are named as in the language, and so have a namespace of their own.
namespace Orvane::VBScript::DateLibrary {
namespace {

constexpr double SecondsPerDay = 86400;

enum class Interval { Year, Quarter, Month, DayOfYear, Day, Weekday, Week, Hour, Minute, Second };

Interval GetInterval(const Arguments& a, size_t i) {
  static constexpr TextView names[] = {u"yyyy", u"q", u"m", u"y", u"d", u"w", u"ww", u"h", u"n", u"s"};
  const int32_t interval = IndexOfText(names, a.GetText(i));
  if (interval < 0) throw Failure(Error::InvalidCall);
  return Interval(interval);
}

// Time as one line of seconds. Before day 0, dates count their time of day forward from midnight.
int64_t ToSeconds(double date) {
  const double day = std::trunc(date);
  return std::llround((day + std::fabs(date - day)) * SecondsPerDay);
}

Value FromSeconds(double seconds) {
  const double days = seconds / SecondsPerDay, day = std::floor(days);
  if (day < FirstDate || day >= EndOfDates) throw Failure(Error::InvalidCall);
  return Value::Date(day < 0 ? day - (days - day) : days);
}

int64_t FloorDivide(int64_t value, int64_t by) { return (value - ((value % by + by) % by)) / by; }

// The first of a month, counted over the end of the year.
DateParts ToMonth(DateParts parts, int64_t months) {
  const int64_t month = int64_t(parts.Year) * 12 + parts.Month - 1 + months;
  const int64_t year = FloorDivide(month, 12);
  if (year < 100 || year > 9999) throw Failure(Error::InvalidCall);
  parts.Year = int(year);
  parts.Month = int(month - year * 12) + 1;
  return parts;
}

DateParts PartsOf(const Arguments& a, size_t i = 0) {
  return DecodeDateTime(a.GetDate(i));
}

Value Year(const Arguments& a) { return Value::Whole(PartsOf(a).Year); }
Value Month(const Arguments& a) { return Value::Whole(PartsOf(a).Month); }
Value Day(const Arguments& a) { return Value::Whole(PartsOf(a).Day); }
Value Hour(const Arguments& a) { return Value::Whole(PartsOf(a).Hour); }
Value Minute(const Arguments& a) { return Value::Whole(PartsOf(a).Minute); }
Value Second(const Arguments& a) { return Value::Whole(PartsOf(a).Second); }

// From 1, beginning with the day that the argument names: 1 is Sunday.
int64_t WeekdayOf(double date, int64_t firstDay) {
  if (firstDay < 0 || firstDay > 7) throw Failure(Error::InvalidCall);
  return (DayOfWeek(date) + 8 - std::max<int64_t>(firstDay, 1)) % 7 + 1;
}
Value Weekday(const Arguments& a) { return Value::Whole(WeekdayOf(a.GetDate(0), a.GetWhole(1, 1))); }

Value Now(const Arguments&) { return Value::Date(std::round(Orvane::Now() * SecondsPerDay) / SecondsPerDay); }
Value Date(const Arguments&) { return Value::Date(std::floor(Orvane::Now())); }
Value Time(const Arguments& a) {
  const double now = Now(a).GetNumber();
  return Value::Date(now - std::floor(now));
}
Value Timer(const Arguments&) {
  const double now = Orvane::Now();
  return Value::Number(std::round((now - std::floor(now)) * double(MillisecondsPerDay)) / 1000);
}

Value DateSerial(const Arguments& a) {
  int64_t year = a.GetWhole(0);
  if (year >= 0 && year < 100) year += year < 30 ? 2000 : 1900;
  if (year < 0 || year > 9999) throw Failure(Error::InvalidCall);
  const DateParts parts = ToMonth({int(year), 1, 1}, a.GetWhole(1) - 1);
  return FromSeconds((EncodeDateTime(parts) + double(a.GetWhole(2) - 1)) * SecondsPerDay);
}

Value TimeSerial(const Arguments& a) {
  return FromSeconds(double(a.GetWhole(0) * 3600 + a.GetWhole(1) * 60 + a.GetWhole(2)));
}

Value CDate(const Arguments& a) { return Value::Date(a.GetDate(0)); }
Value DateValue(const Arguments& a) { return Value::Date(std::trunc(a.GetDate(0))); }
Value TimeValue(const Arguments& a) {
  const double date = a.GetDate(0);
  return Value::Date(std::fabs(date - std::trunc(date)));
}

Value AddMonths(double date, int64_t months) {
  DateParts parts = ToMonth(DecodeDateTime(date), months);
  parts.Day = std::min(parts.Day, DaysInMonth(parts.Year, parts.Month));
  return Value::Date(EncodeDateTime(parts));
}

// DateAdd(interval, count, date)
Value DateAdd(const Arguments& a) {
  const double date = a.GetDate(2), count = std::trunc(a.GetNumber(1)), seconds = double(ToSeconds(date));
  switch (GetInterval(a, 0)) {
    case Interval::Year: return AddMonths(date, a.GetWhole(1) * 12);
    case Interval::Quarter: return AddMonths(date, a.GetWhole(1) * 3);
    case Interval::Month: return AddMonths(date, a.GetWhole(1));
    case Interval::Week: return FromSeconds(seconds + count * 7 * SecondsPerDay);
    case Interval::Hour: return FromSeconds(seconds + count * 3600);
    case Interval::Minute: return FromSeconds(seconds + count * 60);
    case Interval::Second: return FromSeconds(seconds + count);
    default: return FromSeconds(seconds + count * SecondsPerDay);
  }
}

int64_t QuarterOf(const DateParts& parts) { return parts.Year * 4 + (parts.Month - 1) / 3; }

// DateDiff(interval, from, to [, first day of the week]): how many borders of the interval lie between the two.
Value DateDiff(const Arguments& a) {
  const Interval interval = GetInterval(a, 0);
  const DateParts from = PartsOf(a, 1), to = PartsOf(a, 2);
  const int64_t start = ToSeconds(a.GetDate(1)), end = ToSeconds(a.GetDate(2));
  auto between = [&](int64_t seconds, int64_t shift = 0) {
    return Value::Whole(FloorDivide(end + shift, seconds) - FloorDivide(start + shift, seconds), Type::Long);
  };
  const int64_t months = (to.Year - from.Year) * 12 + to.Month - from.Month, day = int64_t(SecondsPerDay);
  switch (interval) {
    case Interval::Year: return Value::Whole(to.Year - from.Year, Type::Long);
    case Interval::Quarter: return Value::Whole(QuarterOf(to) - QuarterOf(from), Type::Long);
    case Interval::Month: return Value::Whole(months, Type::Long);
    case Interval::Weekday: return Value::Whole(between(day).GetWhole() / 7, Type::Long);
    case Interval::Week: return between(7 * day, -std::max<int64_t>(a.GetWhole(3, 1), 1) * day);
    case Interval::Hour: return between(3600);
    case Interval::Minute: return between(60);
    case Interval::Second: return between(1);
    default: return between(day);
  }
}

int64_t DayOfYear(double date) {
  return int64_t(std::trunc(date) - EncodeDateTime({DecodeDateTime(date).Year, 1, 1})) + 1;
}

// The week of the year. Weeks begin with the given day; the first one holds January 1, four days of the year, or
// seven.
int64_t WeekOfYear(double date, int64_t firstDay, int64_t rule) {
  const int year = DecodeDateTime(date).Year;
  const int64_t neededDays = rule == 2 ? 4 : rule == 3 ? 7 : 1;
  auto startOfYear = [&](int of) {
    const double newYear = EncodeDateTime({of, 1, 1});
    const int64_t daysLeft = 8 - WeekdayOf(newYear, firstDay);
    return newYear - double(7 - daysLeft) + (daysLeft < neededDays ? 7 : 0);
  };
  double start = startOfYear(year);
  if (std::trunc(date) < start) start = startOfYear(year - 1);
  else if (neededDays < 7 && neededDays > 1 && year < 9999 && std::trunc(date) >= startOfYear(year + 1))
    start = startOfYear(year + 1);
  return int64_t(std::trunc(date) - start) / 7 + 1;
}

// DatePart(interval, date [, first day of the week [, first week of the year]])
Value DatePart(const Arguments& a) {
  const double date = a.GetDate(1);
  const DateParts parts = PartsOf(a, 1);
  const int64_t firstDay = a.GetWhole(2, 1);
  switch (GetInterval(a, 0)) {
    case Interval::Year: return Value::Whole(parts.Year);
    case Interval::Quarter: return Value::Whole((parts.Month + 2) / 3);
    case Interval::Month: return Value::Whole(parts.Month);
    case Interval::DayOfYear: return Value::Whole(DayOfYear(date));
    case Interval::Day: return Value::Whole(parts.Day);
    case Interval::Weekday: return Value::Whole(WeekdayOf(date, firstDay));
    case Interval::Week: return Value::Whole(WeekOfYear(date, firstDay, a.GetWhole(3, 1)));
    case Interval::Hour: return Value::Whole(parts.Hour);
    case Interval::Minute: return Value::Whole(parts.Minute);
    default: return Value::Whole(parts.Second);
  }
}

// The name of a month or a weekday, which another date's name tells.
Value NameOfDate(const Arguments& a, size_t abbreviated, TextView pattern, double date) {
  const bool isShort = a.Has(abbreviated) && a[abbreviated].ToBoolean();
  return a.Return(FormatDateTime(pattern.substr(0, isShort ? 3 : 4), date));
}

Value MonthName(const Arguments& a) {
  const int64_t month = a.GetWhole(0);
  if (month < 1 || month > 12) throw Failure(Error::InvalidCall);
  return NameOfDate(a, 1, u"mmmm", EncodeDateTime({2000, int(month), 1}));
}

// WeekdayName(weekday [, abbreviated [, first day of the week]])
Value WeekdayName(const Arguments& a) {
  const int64_t weekday = a.GetWhole(0), firstDay = std::max<int64_t>(a.GetWhole(2, 1), 1);
  if (weekday < 1 || weekday > 7 || firstDay > 7) throw Failure(Error::InvalidCall);
  return NameOfDate(a, 1, u"dddd", double(weekday + firstDay - 1));  // day 1 was a Sunday
}

Value FormatDate(const Arguments& a) {
  static constexpr TextView patterns[] = {u"", u"dddd, mmmm d, yyyy", u"yyyy-mm-dd", u"hh:nn:ss", u"hh:nn"};
  const size_t kind = a.Has(1) ? a.GetCount(1) : 0;
  if (kind >= std::size(patterns)) throw Failure(Error::InvalidCall);
  return a.Return(kind == 0 ? DateToText(a.GetDate(0)) : FormatDateTime(patterns[kind], a.GetDate(0)));
}

constexpr BuiltIn DateTable[] = {
    {u"Now", Now}, {u"Date", Date}, {u"Time", Time}, {u"Timer", Timer},
    {u"Year", Year, 1, 1, true}, {u"Month", Month, 1, 1, true}, {u"Day", Day, 1, 1, true},
    {u"Hour", Hour, 1, 1, true}, {u"Minute", Minute, 1, 1, true}, {u"Second", Second, 1, 1, true},
    {u"Weekday", Weekday, 1, 2, true}, {u"DateSerial", DateSerial, 3, 3}, {u"TimeSerial", TimeSerial, 3, 3},
    {u"CDate", CDate, 1, 1}, {u"DateValue", DateValue, 1, 1}, {u"TimeValue", TimeValue, 1, 1},
    {u"DateAdd", DateAdd, 3, 3}, {u"DateDiff", DateDiff, 3, 5}, {u"DatePart", DatePart, 2, 4},
    {u"MonthName", MonthName, 1, 2}, {u"WeekdayName", WeekdayName, 1, 3},
    {u"FormatDateTime", FormatDate, 1, 2}};

}  // namespace
}  // namespace Orvane::VBScript::DateLibrary

std::span<const Orvane::VBScript::BuiltIn> Orvane::VBScript::DateFunctions() { return DateLibrary::DateTable; }
