#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

// Numbers as texts, always with "." and never by the C locale. No reader takes words ("inf", "nan"), hexadecimal
// forms or anything behind the number, so that no name turns into a number by chance.
Text IntToText(int64_t value, int minimumDigits = 1);
Text UIntToText(uint64_t value);
Text HexText(uint64_t value, int minimumDigits = 1);  // upper case
Text BytesToHex(BytesView bytes);                     // two digits a byte, upper case
Text DoubleToText(double value);                      // up to 15 significant digits: "0.1", "1E20", "1E-6"

std::optional<int64_t> TryInt(TextView text);  // decimal, signed; blanks before it are passed over
std::optional<int32_t> TryInt32(TextView text);  // nothing for a greater one
std::optional<uint64_t> TryHex(TextView text);
std::optional<Bytes> TryHexBytes(TextView text);  // of two digits a byte, in any case
std::optional<double> TryDouble(TextView text);
std::optional<bool> TryBool(TextView text);  // "True" and "False" in any case, or a number: 0 is false

int64_t TextToInt(TextView text);  // these raise EConvertError
int32_t TextToInt32(TextView text);
double TextToDouble(TextView text);
bool TextToBool(TextView text);

inline Text BoolToText(bool value) { return value ? u"True" : u"False"; }

// `value` in decimal digits: d.ddd × 10^exponent, without trailing zeros; at most `precision` digits.
struct DecimalDigits {
  std::string Digits;
  int Exponent;
  bool Negative;
};
DecimalDigits ToDecimal(double value, int precision);

}  // namespace Orvane
