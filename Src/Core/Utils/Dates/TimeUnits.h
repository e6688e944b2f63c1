#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane {

enum class TPMTimeUnit { tuDay, tuHour, tuMinute, tuSecond, tuMillisecond };
inline void Describe(EnumBuilder<TPMTimeUnit>& e) {
  e.Members(u"tuDay tuHour tuMinute tuSecond tuMillisecond");
}

constexpr TextView TPMTimeUnitNaturalLanguage(TPMTimeUnit unit) {
  constexpr TextView names[] = {u"day", u"hour", u"minute", u"second", u"millisecond"};
  return names[int(unit)];
}

constexpr TextView TPMTimeUnitNaturalLanguagePlural(TPMTimeUnit unit) {
  constexpr TextView names[] = {u"days", u"hours", u"minutes", u"seconds", u"milliseconds"};
  return names[int(unit)];
}

// Whole seconds: a millisecond has none.
constexpr double TPMTimeUnitToSeconds(TPMTimeUnit unit) {
  constexpr double seconds[] = {86400, 3600, 60, 1, 0};
  return seconds[int(unit)];
}

}  // namespace Orvane
