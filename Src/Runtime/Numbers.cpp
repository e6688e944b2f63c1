#include "Runtime/Numbers.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Orvane {
namespace {

Text Widen(BytesView ascii) { return Text(ascii.begin(), ascii.end()); }

template <class Int>
Text ToDigits(Int value, int base, int minimumDigits) {
  char buffer[72];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, value, base);
  Text digits = Widen({buffer, size_t(end - buffer)});
  size_t sign = digits[0] == u'-';
  size_t wanted = size_t(minimumDigits) + sign;
  if (digits.size() < wanted) digits.insert(sign, wanted - digits.size(), u'0');
  return digits;
}

// The characters as ASCII, if they are no more than that; numbers are short.
bool Narrow(TextView text, Bytes& out) {
  for (char16_t c : text) {
    if (c >= 0x80) return false;
    out += char(c);
  }
  return !text.empty();
}

template <class Int>
std::optional<Int> ReadInt(TextView text, int base) {
  Bytes digits;
  if (!Narrow(text, digits)) return std::nullopt;
  Int value;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, base);
  if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
  return value;
}

TextView WithoutPlus(TextView text) {
  if (text.size() > 1 && text[0] == u'+' && text[1] != u'-') text.remove_prefix(1);
  return text;
}

// [-] digits [. digits] [E [sign] digits], with a digit on at least one side of the point
bool LooksLikeDouble(TextView text) {
  size_t i = 0;
  auto digits = [&] {
    size_t from = i;
    while (i < text.size() && IsDigit(text[i])) i++;
    return i - from;
  };
  if (!text.empty() && text[0] == u'-') i++;
  size_t mantissa = digits();
  if (i < text.size() && text[i] == u'.') i++, mantissa += digits();
  if (mantissa == 0) return false;
  if (i < text.size() && LowerAscii(text[i]) == u'e') {
    i++;
    if (i < text.size() && (text[i] == u'+' || text[i] == u'-')) i++;
    if (digits() == 0) return false;
  }
  return i == text.size();
}

[[noreturn]] void RaiseInvalid(TextView text, TextView kind) {
  throw EConvertError(Concat({u"'", text, u"' is not a valid ", kind}));
}

}  // namespace

Text IntToText(int64_t value, int minimumDigits) { return ToDigits(value, 10, minimumDigits); }
Text UIntToText(uint64_t value) { return ToDigits(value, 10, 1); }
Text HexText(uint64_t value, int minimumDigits) { return UpperAscii(ToDigits(value, 16, minimumDigits)); }

Text BytesToHex(BytesView bytes) {
  static constexpr TextView digits = u"0123456789ABCDEF";
  Text text;
  text.reserve(bytes.size() * 2);
  for (unsigned char byte : bytes) text += digits[byte >> 4], text += digits[byte & 15];
  return text;
}

DecimalDigits ToDecimal(double value, int precision) {
  constexpr int most = 100;  // far more than a double has
  char buffer[most + 20];
  auto [end, error] = std::to_chars(buffer, buffer + sizeof buffer, std::fabs(value),
                                    std::chars_format::scientific, std::clamp(precision, 1, most) - 1);
  BytesView written(buffer, size_t(end - buffer));
  size_t e = written.find('e');
  DecimalDigits result{Bytes(written.substr(0, 1)), 0, std::signbit(value) && value != 0};
  if (e > 2) result.Digits += written.substr(2, e - 2);
  const char* exponent = written.data() + e + 1;
  std::from_chars(exponent + (*exponent == '+'), end, result.Exponent);
  result.Digits.resize(result.Digits.find_last_not_of('0') + 1);
  if (result.Digits.empty()) result.Digits = "0";
  return result;
}

Text DoubleToText(double value) {
  if (std::isnan(value)) return u"NAN";
  if (std::isinf(value)) return value < 0 ? u"-INF" : u"INF";
  auto [digits, exponent, negative] = ToDecimal(value, 15);
  Bytes out;
  if (exponent >= 15 || exponent < -5) {
    out = digits.substr(0, 1);
    if (digits.size() > 1) out += "." + digits.substr(1);
    out += "E" + std::to_string(exponent);
  } else if (exponent < 0) {
    out = "0." + Bytes(size_t(-exponent - 1), '0') + digits;
  } else {
    size_t whole = size_t(exponent) + 1;
    if (digits.size() < whole) digits.resize(whole, '0');
    out = digits.substr(0, whole);
    if (digits.size() > whole) out += "." + digits.substr(whole);
  }
  return Widen(negative ? "-" + out : out);
}

std::optional<int64_t> TryInt(TextView text) { return ReadInt<int64_t>(WithoutPlus(TrimLeft(text)), 10); }
std::optional<int32_t> TryInt32(TextView text) { return ReadInt<int32_t>(WithoutPlus(TrimLeft(text)), 10); }

std::optional<uint64_t> TryHex(TextView text) { return ReadInt<uint64_t>(text, 16); }

std::optional<Bytes> TryHexBytes(TextView text) {
  if (text.size() % 2 != 0) return std::nullopt;
  Bytes bytes;
  bytes.reserve(text.size() / 2);
  for (; !text.empty(); text.remove_prefix(2)) {
    auto byte = TryHex(text.substr(0, 2));
    if (!byte) return std::nullopt;
    bytes += char(*byte);
  }
  return bytes;
}

std::optional<double> TryDouble(TextView text) {
  text = WithoutPlus(Trim(text));
  Bytes digits;
  if (!LooksLikeDouble(text) || !Narrow(text, digits)) return std::nullopt;
  double value;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
  return error == std::errc() ? std::optional(value) : std::nullopt;
}

std::optional<bool> TryBool(TextView text) {
  text = Trim(text);
  if (SameText(text, u"True")) return true;
  if (SameText(text, u"False")) return false;
  if (auto number = TryDouble(text)) return *number != 0;
  return std::nullopt;
}

int64_t TextToInt(TextView text) {
  if (auto value = TryInt(text)) return *value;
  RaiseInvalid(text, u"integer value");
}

int32_t TextToInt32(TextView text) {
  if (auto value = TryInt32(text)) return *value;
  RaiseInvalid(text, u"integer value");
}

double TextToDouble(TextView text) {
  if (auto value = TryDouble(text)) return *value;
  RaiseInvalid(text, u"floating point value");
}

bool TextToBool(TextView text) {
  if (auto value = TryBool(text)) return *value;
  RaiseInvalid(text, u"boolean value");
}

}  // namespace Orvane
