#include "Core/Scripting/VBScript/Value.h"

#include "Runtime/Numbers.h"

#include <cmath>

namespace Orvane::VBScript {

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
  if (!StartsText(text, u"&H")) return TryDouble(text);
  auto bits = TryHex(text.substr(2));
  if (!bits || *bits > UINT32_MAX) return std::nullopt;
  return text.size() <= 6 ? double(int16_t(*bits)) : double(int32_t(*bits));
}

}  // namespace Orvane::VBScript
