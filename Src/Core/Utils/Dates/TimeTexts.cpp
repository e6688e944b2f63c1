#include "Core/Utils/Dates/TimeTexts.h"

#include "Core/Utils/Strings/StringEdit.h"
#include "Runtime/Numbers.h"
#include "Runtime/RegularExpression.h"

namespace Orvane {
namespace {

int NumberIn(const TMatch& match, size_t group) { return int(TextToInt(match.GetGroup(group).GetValue())); }

// ".5" is half a second.
int MillisecondsIn(const TMatch& match, size_t group) {
  return int(TextToInt(PadString(match.GetGroup(group).GetValue().substr(0, 3), 3, false, u'0')));
}

}  // namespace

TDateTime StrUTCDateToDateTime(TextView s) {
  static const auto& pattern =
      *new TRegularExpression(u"(\\d{4})-(\\d{2})-(\\d{2})T(\\d{2}):(\\d{2}):(\\d{2})\\.(\\d+)\\+\\d+:\\d+");
  TMatch match = pattern.Match(s);
  if (!match.GetSuccess()) return 0;
  DateParts parts{NumberIn(match, 1), NumberIn(match, 2), NumberIn(match, 3), NumberIn(match, 4),
                  NumberIn(match, 5), NumberIn(match, 6), MillisecondsIn(match, 7)};
  return TryEncodeDateTime(parts).value_or(0);
}

int StrUTCTimeToTime(TextView s) {
  static const auto& pattern = *new TRegularExpression(u"(\\d{2}):(\\d{2}):(\\d{2})\\.(\\d+)");
  TMatch match = pattern.Match(s);
  if (!match.GetSuccess()) return 0;
  return ((NumberIn(match, 1) * 60 + NumberIn(match, 2)) * 60 + NumberIn(match, 3)) * 1000 +
         MillisecondsIn(match, 4);
}

}  // namespace Orvane
