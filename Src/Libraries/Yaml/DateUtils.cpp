/*
 * Converts between TDateTime and ISO 8601 text. Reading cuts the zone off the end first, splits
 * the rest into date and time, and checks the parts before they are encoded. The result keeps the
 * offset apart from the value, so that the two public readers can convert it to local time or UTC;
 * a text without a zone counts as local time.
 */
#include "Libraries/Yaml/DateUtils.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <cstdlib>

namespace Orvane {
namespace {

// A number from digits alone.
int NumberOr(TextView digits, int otherwise) {
  // The first character must be a digit, so a sign is refused here and gives the fallback.
  if (digits.empty() || !IsDigit(digits[0])) return otherwise;
  return TryInt32(digits).value_or(otherwise);
}

TextView SliceOf(TextView text, size_t start, size_t count) {
  // Calling substr with a start beyond the end would throw; here a missing part is just empty.
  return start < text.size() ? text.substr(start, count) : TextView();
}

// Cuts the time zone off, as minutes east of UTC.
std::optional<int> TakeZone(TextView& text) {
  size_t at = text.size();
  // The dashes of "2024-05-06" stand at 4 and 7, so only one from 10 on can be the sign of a zone.
  // If nothing is found, the last decrement wraps around to npos.
  while (at-- > 0)
    if (text[at] == u'+' || text[at] == u'Z' || (text[at] == u'-' && at >= 10)) break;
  if (at == TextView::npos) return std::nullopt;
  TextView zone = text.substr(at + 1);
  char16_t sign = text[at];
  text = text.substr(0, at);
  if (sign == u'Z') return 0;
  size_t colon = zone.find(u':');
  TextView hours = zone.substr(0, colon == TextView::npos ? 2 : colon);
  TextView minutes;
  // "+05:30" and "+0530" both give 330 minutes; "+05" has no minutes and gives 300.
  if (colon != TextView::npos || zone.size() >= 4)
    minutes = SliceOf(zone, colon == TextView::npos ? 2 : colon + 1, 2);
  int offset = NumberOr(hours, 0) * 60 + NumberOr(minutes, 0);
  return sign == u'-' ? -offset : offset;
}

void ReadDate(TextView date, DateParts& parts, TextView input) {
  bool dashed = date.find(u'-') != TextView::npos;
  if (!dashed && date.size() != 8) throw Exception(Concat({u"Invalid ISO 8601 date format: ", input}));
  // An unreadable year becomes 0, which Compose rejects, while a missing month or day becomes 1:
  // "2024-05" is the first of May.
  parts.Year = NumberOr(SliceOf(date, 0, 4), 0);
  parts.Month = NumberOr(SliceOf(date, dashed ? 5 : 4, 2), 1);
  parts.Day = NumberOr(SliceOf(date, dashed ? 8 : 6, 2), 1);
}

void ReadTime(TextView time, DateParts& parts) {
  size_t point = time.find(u'.');
  if (point == TextView::npos) point = time.find(u',');
  if (point != TextView::npos) {
    TextView digits = SliceOf(time, point + 1, 3);
    parts.Millisecond = NumberOr(digits, 0);
    // Fills up to three digits: ".5" is 500 milliseconds. Digits after the third are dropped, not
    // rounded.
    for (size_t i = digits.size(); i < 3; i++) parts.Millisecond *= 10;
    time = time.substr(0, point);
  }
  // The distance between the parts: minutes and seconds start at 3 and 6 in "10:11:12", at 2 and 4
  // in "101112".
  size_t step = time.find(u':') != TextView::npos ? 3 : 2;
  parts.Hour = NumberOr(SliceOf(time, 0, 2), 0);
  parts.Minute = NumberOr(SliceOf(time, step, 2), 0);
  parts.Second = NumberOr(SliceOf(time, 2 * step, 2), 0);
}

TDateTime Compose(const DateParts& p, TextView input) {
  // The day is checked only against 31; whether the month has it is left to EncodeDateTime.
  bool valid = p.Year > 0 && p.Month >= 1 && p.Month <= 12 && p.Day >= 1 && p.Day <= 31 && p.Hour <= 23 &&
               p.Minute <= 59 && p.Second <= 59;
  if (!valid) throw Exception(Concat({u"Invalid date/time values in ISO 8601 string: ", input}));
  try {
    return EncodeDateTime(p);
  } catch (const EConvertError& error) {
    throw Exception(Concat({u"Error creating datetime from ISO 8601 string \"", input, u"\": ", error.Message()}));
  }
}

struct ISOMoment {
  TDateTime Value;
  std::optional<int> Offset;

  // Needs an offset. It is subtracted, as it counts east of UTC: 12:00 at +02:00 is 10:00.
  TDateTime Utc() const {
    int64_t milliseconds = ToUnixMilliseconds(Value) - *Offset * int64_t(60'000);
    return FromUnixTime(milliseconds / 1000, milliseconds % 1000 * 1'000'000);
  }
};

ISOMoment ReadISO8601(TextView input) {
  TextView text = Trim(input);
  ISOMoment moment;
  // Must come before the split, as it shortens the text to date and time.
  moment.Offset = TakeZone(text);
  DateParts parts;
  size_t separator = text.find_first_of(u"Tt");
  if (separator == TextView::npos) separator = text.find(u' ');
  ReadDate(text.substr(0, separator), parts, input);
  if (separator != TextView::npos) ReadTime(text.substr(separator + 1), parts);
  moment.Value = Compose(parts, input);
  return moment;
}

}  // namespace

Text TYAMLDateUtils::UTCDateToISO8601Str(TDateTime value) {
  // Zero stands for no date: it is written as an empty text, which both readers turn back into 0.
  if (value == 0) return {};
  bool whole = DecodeDateTime(value).Millisecond == 0;
  return FormatDateTime(whole ? u"yyyy-mm-dd'T'hh:nn:ss'Z'" : u"yyyy-mm-dd'T'hh:nn:ss.zzz'Z'", value);
}

Text TYAMLDateUtils::LocalDateToISO8601Str(TDateTime value) {
  Text text = UTCDateToISO8601Str(value);
  if (text.empty()) return text;
  // Takes the "Z" off to make room for the offset: -210 minutes become "-03:30".
  text.pop_back();
  int offset = UtcOffset(value), minutes = std::abs(offset);
  // At offset 0 no zone is written, and the readers then take the text as local time.
  if (offset == 0) return text;
  return Concat({text, offset < 0 ? u"-" : u"+", IntToText(minutes / 60, 2), u":", IntToText(minutes % 60, 2)});
}

TDateTime TYAMLDateUtils::ISO8601StrToLocalDateTime(TextView text) {
  if (text.empty()) return 0;
  ISOMoment moment = ReadISO8601(text);
  return moment.Offset ? ToLocal(moment.Utc()) : moment.Value;
}

TDateTime TYAMLDateUtils::ISO8601StrToUTCDateTime(TextView text) {
  if (text.empty()) return 0;
  ISOMoment moment = ReadISO8601(text);
  return moment.Offset ? moment.Utc() : ToUtc(moment.Value);
}

}  // namespace Orvane
