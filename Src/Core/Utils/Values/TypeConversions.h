#pragma once

#include "Runtime/Numbers.h"

namespace Orvane {

inline Text BooleanToString(bool value) { return BoolToText(value); }
inline Text BooleanToText(bool value) { return BoolToText(value); }
inline bool StringToBoolean(TextView text) { return SameText(text, u"True"); }  // anything else is false
inline Text BooleanToPlusMinus(bool value) { return value ? u"+" : u"-"; }

inline Text CharToHex(char16_t c) { return HexText(c, 2); }
char16_t HexToChar(TextView text);  // two digits

}  // namespace Orvane
