#include "Core/Scripting/VBScript/Value.h"

#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Orvane::VBScript {
namespace {

// "1,234.5": commas may stand between any digits before the point.
Text WithoutGroups(TextView number) {
  Text plain;
  const size_t point = number.find(u'.');
  for (size_t i = 0; i < number.size(); i++) {
    const bool isComma = number[i] == u',' && i > 0 && i + 1 < std::min(point, number.size());
    if (!isComma || !IsDigit(number[i - 1]) || !IsDigit(number[i + 1])) plain += number[i];
  }
  return plain;
}

}  // namespace

Text NumberToText(double value, int precision) {
  auto [digits, exponent, negative] = ToDecimal(value, precision);
  Text scientific = negative ? u"-" : u"";
  scientific += char16_t(digits[0]);
  if (digits.size() > 1) scientific.append(1, u'.').append(digits.begin() + 1, digits.end());
  scientific += exponent < 0 ? u"E-" : u"E+";
  scientific += IntToText(std::abs(exponent), 2);
  const bool isShort = exponent >= -4 && exponent < precision;
  return isShort ? DoubleToText(TextToDouble(scientific)) : scientific;
}

Text DateToText(double value) {
  const bool isTime = std::fabs(value) < 1 && value != 0;
  return isTime ? FormatDateTime(u"hh:nn:ss", value) : DateTimeToText(value);
}

std::optional<double> TryNumber(TextView text) {
  text = Trim(text);
  if (!StartsText(text, u"&H")) return TryDouble(WithoutGroups(text));
  auto bits = TryHex(text.substr(2));
  if (!bits || *bits > UINT32_MAX) return std::nullopt;
  return text.size() <= 6 ? double(int16_t(*bits)) : double(int32_t(*bits));
}

}  // namespace Orvane::VBScript
