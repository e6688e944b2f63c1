/*
 * Turns a date or time typed by a person into a number, or into nothing if it can't be read.
 * DateReader comes into play only when TryDateTime fails. It takes numbers and words off the front
 * of FRest and sorts them into time parts, date parts and a month; once the text is used up,
 * PlaceDate settles the order of the date and ReadParts encodes it.
 */
#include "Core/Scripting/WrittenDate.h"

#include "Runtime/DateTime.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <vector>

namespace Orvane {
namespace {

// Dates as people write them: "3/7/2026 9:05 PM", "7 March 2026", "March 7, 2026 21:05". The system's own form is
// tried first, and is the one that is written.
class DateReader {
public:
  explicit DateReader(TextView text) : FRest(text) {}

  std::optional<double> Read() {
    while (!(FRest = Trim(FRest)).empty())
      if (!(IsDigit(FRest[0]) ? ReadNumber() : ReadWord())) return std::nullopt;
    // A time may stand alone, and then the date in FParts stays at its default; an empty text
    // gives nothing.
    if (FDateParts.empty() && !FMonth) return FTimeParts > 0 ? ReadParts() : std::nullopt;
    return PlaceDate() ? ReadParts() : std::nullopt;
  }

private:
  std::optional<double> ReadParts() {
    if (FIsAfternoon && (FParts.Hour < 1 || FParts.Hour > 12)) return std::nullopt;
    // 12 AM becomes 0, 12 PM stays 12 and 9 PM becomes 21.
    if (FIsAfternoon) FParts.Hour = FParts.Hour % 12 + (*FIsAfternoon ? 12 : 0);
    auto date = TryEncodeDateTime(FParts);
    return date ? std::optional<double>(*date) : std::nullopt;
  }

  char16_t Take(size_t count) {
    FRest.remove_prefix(count);
    return FRest.empty() ? u'\0' : FRest[0];
  }

  // A number belongs to the time when a colon stands on one of its sides.
  bool ReadNumber() {
    size_t length = size_t(std::ranges::find_if_not(FRest, IsDigit) - FRest.begin());
    auto number = length <= 4 ? TryInt(FRest.substr(0, length)) : std::nullopt;
    if (!number) return false;
    char16_t next = Take(length);
    // Needs FTimeGoesOn as the number before left it. In "21:05" the colon behind makes 21 a time,
    // and the flag does so for 05; in "9 PM" the word does it.
    const bool isTime = next == u':' || FTimeGoesOn || IsHalfDay(FRest);
    FTimeGoesOn = next == u':';
    if (next == u':' || next == u'/' || next == u'-' || next == u',') {
      // A separator must have something behind it, so "3/7/" is refused.
      if (Trim(FRest.substr(1)).empty()) return false;
      Take(1);
    }
    if (!isTime) return FDateParts.push_back(int(*number)), FDateParts.size() <= 3;
    int* parts[] = {&FParts.Hour, &FParts.Minute, &FParts.Second};
    if (FTimeParts == 3) return false;
    *parts[FTimeParts++] = int(*number);
    return true;
  }

  static bool IsHalfDay(TextView text) {
    text = TrimLeft(text).substr(0, 2);
    return SameText(text, u"AM") || SameText(text, u"PM");
  }

  bool ReadWord() {
    size_t length = 0;
    while (length < FRest.size() && LowerAscii(FRest[length]) >= u'a' && LowerAscii(FRest[length]) <= u'z')
      length++;
    TextView word = FRest.substr(0, length);
    if (length == 2 && IsHalfDay(word) && FTimeParts > 0 && !FIsAfternoon) {
      FIsAfternoon = SameText(word, u"PM");
      Take(length);
      return true;
    }
    // Two letters could fit several months, as "Ma" does; a second month is refused.
    if (length < 3 || FMonth) return false;
    for (int month = 1; month <= 12; month++)
      if (StartsText(FormatDateTime(u"mmmm", EncodeDateTime({2000, month, 1})), word)) FMonth = month;
    if (char16_t next = Take(length); next == u',' || next == u'-' || next == u'/') Take(1);
    return FMonth != 0;
  }

  // Month, day and year; the year first when it has that size, the day first when it can't be a month.
  bool PlaceDate() {
    auto& p = FDateParts;
    // "7 March 2026" turns from 7, 2026 into 3, 7, 2026. Behind a leading year the month goes
    // second: 2026, 3, 7, which the rotation below makes 3, 7, 2026.
    if (FMonth) p.insert(!p.empty() && p[0] > 31 ? p.begin() + 1 : p.begin(), FMonth);
    if (p.size() == 3 && p[0] > 31) std::ranges::rotate(p, p.begin() + 1);
    if (p.size() == 2) p.push_back(DecodeDateTime(Now()).Year);
    if (p.size() != 3) return false;
    // 13/2/2026 is read as 13 February, while 3/7/2026 stays March 7. Values still out of range
    // are left to TryEncodeDateTime.
    if (p[0] > 12) std::swap(p[0], p[1]);
    FParts.Month = p[0];
    FParts.Day = p[1];
    FParts.Year = FullYear(p[2]);
    return true;
  }

  // 29 gives 2029, 30 gives 1930, and years from 100 on stay as they are.
  static int FullYear(int year) { return year < 30 ? year + 2000 : year < 100 ? year + 1900 : year; }

  TextView FRest;
  DateParts FParts;
  std::vector<int> FDateParts;
  int FTimeParts = 0, FMonth = 0;
  bool FTimeGoesOn = false;
  std::optional<bool> FIsAfternoon;
};

}  // namespace

std::optional<double> TryWrittenDate(TextView text) {
  if (auto date = TryDateTime(text)) return *date;
  return DateReader(text).Read();
}

}  // namespace Orvane
