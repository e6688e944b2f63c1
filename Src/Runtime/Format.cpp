#include "Runtime/Format.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Orvane {
namespace {

constexpr int Unset = -1;
constexpr int LongestField = 100'000;  // a width from a project file must not eat the memory

Text WithThousands(Text fixed) {
  size_t start = fixed[0] == u'-';
  size_t end = std::min(fixed.find(u'.'), fixed.size());
  for (size_t i = end; i > start + 3; i -= 3) fixed.insert(i - 3, 1, u',');
  return fixed;
}

// Rounded in decimal, halves away from zero, from the 15 digits that are true of a double.
Text Fixed(double value, int decimals) {
  if (!std::isfinite(value)) return DoubleToText(value);
  auto [digits, exponent, negative] = ToDecimal(value, 15);
  int kept = std::max(exponent + 1 + decimals, -1);  // digits that the field has room for
  if (kept < 0) {
    digits.clear();
  } else if (size_t(kept) < digits.size()) {
    bool carry = digits[size_t(kept)] >= '5';
    digits.resize(size_t(kept));
    for (size_t i = digits.size(); carry && i-- > 0;) {
      carry = digits[i] == '9';
      digits[i] = carry ? '0' : char(digits[i] + 1);
    }
    if (carry) digits.insert(0, 1, '1'), exponent++;
  }
  if (exponent < 0) digits.insert(0, size_t(-exponent), '0'), exponent = 0;
  size_t whole = size_t(exponent) + 1;
  digits.resize(whole + size_t(decimals), '0');
  bool isZero = digits.find_first_not_of('0') == Bytes::npos;
  Text field(digits.begin(), digits.end());
  if (decimals > 0) field.insert(whole, 1, u'.');
  return negative && !isZero ? u"-" + field : field;
}

Text Scientific(double value, int precision) {
  if (!std::isfinite(value)) return DoubleToText(value);
  auto [digits, exponent, negative] = ToDecimal(value, precision);
  digits.resize(size_t(std::max(precision, 1)), '0');
  Text out = negative ? u"-" : u"";
  out += char16_t(digits[0]);
  if (digits.size() > 1) out += u'.', out.append(digits.begin() + 1, digits.end());
  return out + (exponent < 0 ? u"E-" : u"E+") + IntToText(std::abs(exponent), 3);
}

Text General(double value, int precision) {
  if (precision >= 15 || !std::isfinite(value)) return DoubleToText(value);
  auto [digits, exponent, negative] = ToDecimal(value, precision);
  Text number(digits.begin(), digits.end());
  if (number.size() > 1) number.insert(1, 1, u'.');
  number += u"E" + IntToText(exponent);
  double rounded = TextToDouble(negative ? u"-" + number : number);
  if (exponent < precision) return DoubleToText(rounded);
  return negative ? u"-" + number : number;
}

class Formatter {
public:
  Formatter(TextView pattern, std::span<const Variant> arguments) : FPattern(pattern), FArguments(arguments) {}

  Text Write() {
    Text out;
    while (FAt < FPattern.size()) {
      size_t sign = std::min(FPattern.find(u'%', FAt), FPattern.size());
      out += FPattern.substr(FAt, sign - FAt);
      FAt = sign + 1;
      if (sign == FPattern.size()) break;
      if (Take(u'%')) out += u'%';
      else out += Field();
    }
    return out;
  }

private:
  bool Take(char16_t c) {
    if (FAt >= FPattern.size() || FPattern[FAt] != c) return false;
    FAt++;
    return true;
  }

  int Number() {
    if (Take(u'*')) return int(std::clamp<int64_t>(Argument().ToInt(), -LongestField, LongestField));
    size_t from = FAt;
    while (FAt < FPattern.size() && IsDigit(FPattern[FAt])) FAt++;
    if (from == FAt) return Unset;
    return int(std::min<int64_t>(TryInt(FPattern.substr(from, FAt - from)).value_or(LongestField), LongestField));
  }

  const Variant& Argument() {
    if (FNext >= FArguments.size()) RaiseInvalid();
    return FArguments[FNext++];
  }

  [[noreturn]] void RaiseInvalid() const {
    throw EConvertError(Concat({u"Format '", FPattern, u"' invalid or incompatible with argument"}));
  }

  Text Field() {
    bool left = Take(u'-');
    int width = Number();
    if (!left && width != Unset && Take(u':')) {
      FNext = size_t(width);
      left = Take(u'-');
      width = Number();
    }
    int precision = Take(u'.') ? std::max(Number(), 0) : Unset;
    if (FAt >= FPattern.size()) RaiseInvalid();
    char16_t type = LowerAscii(FPattern[FAt++]);
    Text field = Convert(type, Argument(), precision);
    if (width != Unset && width < 0) left = true, width = -width;
    if (width != Unset && field.size() < size_t(width))
      field.insert(left ? field.size() : 0, size_t(width) - field.size(), u' ');
    return field;
  }

  Text Convert(char16_t type, const Variant& value, int precision) const {
    if (type == u's') {
      if (!value.CanConvertToText()) RaiseInvalid();
      return value.ToText().substr(0, precision == Unset ? Text::npos : size_t(precision));
    }
    bool isWhole = value.IsInteger();
    if (TextView(u"duxp").find(type) != TextView::npos) {
      if (!isWhole) RaiseInvalid();
      int digits = std::max(precision, 1);
      if (type == u'd') return IntToText(value.ToInt(), digits);
      if (type == u'u') return UIntToText(uint64_t(value.ToInt()));
      return HexText(uint64_t(value.ToInt()), type == u'p' ? 16 : digits);
    }
    if (!isWhole && !value.IsFloat()) RaiseInvalid();
    double number = value.ToDouble();
    int decimals = precision == Unset ? 2 : precision;
    switch (type) {
      case u'f': return Fixed(number, decimals);
      case u'n':
      case u'm': return WithThousands(Fixed(number, decimals));
      case u'e': return Scientific(number, precision == Unset ? 15 : precision);
      case u'g': return General(number, precision == Unset ? 15 : std::max(precision, 1));
      default: RaiseInvalid();
    }
  }

  TextView FPattern;
  std::span<const Variant> FArguments;
  size_t FAt = 0;
  size_t FNext = 0;
};

}  // namespace

Text Format(TextView pattern, std::span<const Variant> arguments) { return Formatter(pattern, arguments).Write(); }

}  // namespace Orvane
