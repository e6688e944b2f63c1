#include "Core/Utils/Dates/DateTimeUtils.h"

#include "Runtime/Numbers.h"

#include <cmath>

namespace Orvane {
namespace {

bool IsDatePatternLetter(char16_t c) { return TextView(u"Mdhnsy").find(c) != TextView::npos; }

// Reads a text token by token; parts that no token gave stay unknown.
class ExactDateReader {
public:
  ExactDateReader(TextView text, int pivotYear, int currentYear)
      : FText(text), FCurrentYear(currentYear),
        FLatestYear(pivotYear >= 0 && pivotYear < 100 ? currentYear + pivotYear : pivotYear) {}

  bool Read(TextView token) {
    if (!IsDatePatternLetter(token[0])) return Literal(token);
    if (token[0] == u'y') return Year(token.size());
    if (token.size() > 2) return false;  // names of months and days
    switch (token[0]) {
      case u'h': return Number(FParts.Hour, 0, 23, token.size());
      case u'n': return Number(FParts.Minute, 0, 59, token.size());
      case u's': return Number(FParts.Second, 0, 59, token.size());
      case u'M': return Number(FParts.Month, 1, 12, token.size());
      default: return Number(FParts.Day, 1, LastDay(), token.size());
    }
  }

  std::optional<TDateTime> Result() const {
    if (FPos <= FText.size()) return std::nullopt;
    DateParts parts = FParts;
    if (parts.Hour == Unknown) parts.Hour = parts.Minute = Unknown;
    if (parts.Minute == Unknown) parts.Second = Unknown;
    for (int* part : {&parts.Hour, &parts.Minute, &parts.Second}) *part = std::max(*part, 0);
    return TryEncodeDateTime(parts);
  }

private:
  static constexpr int Unknown = -1;

  bool Literal(TextView token) {
    if (!FText.substr(FPos - 1).starts_with(token)) return false;
    FPos += token.size();
    return true;
  }

  bool Number(int& part, int min, int max, size_t minLen) {
    return TDateTimeUtils::ReadDigitString(FText, FPos, part, max, min, 2, minLen);
  }

  bool Year(size_t length) {
    int& year = FParts.Year;
    if (length == 4 || length == 5) return TDateTimeUtils::ReadDigitString(FText, FPos, year, 9999, 0, 4, 4);
    if (length > 2) return false;
    int span = length == 2 ? 100 : 10;
    if (!TDateTimeUtils::ReadDigitString(FText, FPos, year, span - 1, 0, length, length)) return false;
    year += FCurrentYear / span * span;
    if (year > FLatestYear) year -= 100;
    return true;
  }

  int LastDay() const {
    constexpr int leapYear = 2000;
    if (FParts.Month == Unknown) return 31;
    return DaysInMonth(FParts.Year == Unknown ? leapYear : FParts.Year, FParts.Month);
  }

  TextView FText;
  int FCurrentYear, FLatestYear;
  size_t FPos = 1;
  DateParts FParts{Unknown, Unknown, Unknown, Unknown, Unknown, Unknown};
};

}  // namespace

TDateTime TDateTimeUtils::UtcToday() { return std::floor(Orvane::UtcNow()); }

Text TDateTimeUtils::DateToISO8601(TDateTime date, bool inputIsUtc) {
  Text text = FormatDateTime(u"yyyy-mm-dd'T'hh:nn:ss.zzz", date);
  int offset = inputIsUtc ? 0 : UtcOffset(date);
  if (offset == 0) return text + u"Z";
  text += offset > 0 ? u'+' : u'-';
  return Concat({text, IntToText(std::abs(offset) / 60, 2), u":", IntToText(std::abs(offset) % 60, 2)});
}

std::vector<TextView> TDateTimeUtils::TokenizeFormat(TextView format) {
  auto belongTogether = [](char16_t a, char16_t b) {
    return a == b || (!IsDatePatternLetter(a) && !IsDatePatternLetter(b));
  };
  std::vector<TextView> tokens;
  while (!format.empty()) {
    size_t length = 1;
    while (length < format.size() && belongTogether(format[length - 1], format[length])) length++;
    tokens.push_back(format.substr(0, length));
    format.remove_prefix(length);
  }
  return tokens;
}

bool TDateTimeUtils::ReadDigitString(TextView text, size_t& pos, int& value, int max, int min, size_t maxLen,
                                     size_t minLen) {
  TextView rest = text.substr(std::min(pos - 1, text.size()), maxLen);
  size_t longest = 0;
  int64_t number = 0;
  for (size_t length = 1; length <= rest.size() && IsDigit(rest[length - 1]); length++) {
    number = number * 10 + (rest[length - 1] - u'0');
    if (number > max) break;
    if (length < minLen || number < min) continue;
    value = int(number);
    longest = length;
  }
  pos += longest;
  return longest > 0;
}

std::optional<TDateTime> TDateTimeUtils::TryStrToDateExact(TextView text, TextView format, int pivotYear,
                                                           TDateTime now) {
  ExactDateReader reader(text, pivotYear, DecodeDateTime(now).Year);
  for (TextView token : TokenizeFormat(format))
    if (!reader.Read(token)) return std::nullopt;
  return reader.Result();
}

}  // namespace Orvane
