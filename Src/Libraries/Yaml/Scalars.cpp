/*
 * Works out which type an unquoted YAML text has, and converts between such texts and booleans,
 * integers, floats and currency amounts. KindOf looks at the first character and passes the text
 * on to the checks for words, prefixed digits, timestamps or numbers. Most of these checks cut
 * what they have recognized off the front of their own copy of the view, so a text fits if nothing
 * is left at the end. The conversions don't ask KindOf first: they trim the text themselves and
 * raise an error where it isn't a number.
 */
#include "Libraries/Yaml/Scalars.h"

#include "Libraries/Yaml/CharUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Orvane {
namespace {

using enum TYAMLValueType;

bool IsWordAmong(TextView text, std::initializer_list<TextView> words) {
  return std::find(words.begin(), words.end(), text) != words.end();
}

// The spellings that are read as null or a truth value; all others are texts.
TYAMLValueType KindOfWord(TextView text) {
  if (IsWordAmong(text, {u"~", u"null", u"Null"})) return vtNull;
  if (IsWordAmong(text, {u"true", u"True", u"false", u"False", u"yes", u"no", u"nO", u"NO", u"on", u"off"}))
    return vtBoolean;
  // With a capital first letter, the case of the rest doesn't matter: "Yes", "YES" and "Off" are
  // truth values, but "yES" is a text.
  bool capital = text[0] == u'Y' || text[0] == u'O';
  return capital && (SameText(text, u"yes") || SameText(text, u"on") || SameText(text, u"off")) ? vtBoolean
                                                                                                : vtString;
}

bool IsSpecialFloat(TextView text) {
  // A sign may stand before infinity, but not before ".nan".
  if (text[0] == u'+' || text[0] == u'-') return SameText(text.substr(1), u".inf");
  return SameText(text, u".inf") || SameText(text, u".nan");
}

int ClassOfPrefix(TextView text) {
  // A prefix needs at least one character behind it, so "0x" alone has none. Nor has "-0x1F",
  // since the sign comes first. The result 0 means no prefix.
  if (text.size() < 3 || text[0] != u'0') return 0;
  switch (LowerAscii(text[1])) {
    case u'x': return ccHexDigit;
    case u'o': return ccOctalDigit;
    case u'b': return ccBinaryDigit;
    default: return 0;
  }
}

bool SkipSign(TextView& text) {
  if (text.empty() || (text[0] != u'+' && text[0] != u'-')) return false;
  text.remove_prefix(1);
  return true;
}

bool SkipDigits(TextView& text) {
  size_t count = CountOfClass(text, ccDigit);
  text.remove_prefix(count);
  return count > 0;
}

// "_000_000", behind up to three digits
bool IsGrouped(TextView text) {
  // Each round has checked an underscore and three digits, so removing four characters can't go
  // past the end.
  for (; !text.empty(); text.remove_prefix(4))
    if (text[0] != u'_' || CountOfClass(text.substr(1, 3), ccDigit) != 3) return false;
  return true;
}

TYAMLValueType KindOfNumber(TextView text) {
  SkipSign(text);
  TextView whole = text;
  // Digits are required before the point, so ".5" is a text.
  if (!SkipDigits(text)) return vtString;
  if (text.empty()) return vtInteger;
  // "1_000_000" is an integer. "1000_000" has four digits before the first underscore and is a
  // text, as is "1_000.5", because groups must reach the end.
  if (text[0] == u'_') return whole.size() - text.size() <= 3 && IsGrouped(text) ? vtInteger : vtString;
  if (text[0] == u'.') {
    text.remove_prefix(1);
    // And digits are required behind it, which makes "1." a text too.
    if (!SkipDigits(text)) return vtString;
  }
  if (!text.empty() && LowerAscii(text[0]) == u'e') {
    text.remove_prefix(1);
    SkipSign(text);
    if (!SkipDigits(text)) return vtString;
  }
  // With no fraction and no exponent, the rest would still be here, as in "12ab"; "1e5" has been
  // used up and is a float.
  return text.empty() ? vtFloat : vtString;
}

// Two digits at a place, as a number; -1 for anything else.
int TwoDigits(TextView text, size_t at) {
  if (at + 2 > text.size() || !IsDigit(text[at]) || !IsDigit(text[at + 1])) return -1;
  return (text[at] - u'0') * 10 + text[at + 1] - u'0';
}

// The -1 from TwoDigits fails here too, as the ranges in use start at 0 or above.
bool IsWithin(int value, int lowest, int highest) { return value >= lowest && value <= highest; }

// "", "Z", "+hh" or "+hh:mm"
bool IsTimeZone(TextView text) {
  if (text.empty() || text == u"Z") return true;
  if (!SkipSign(text) || TwoDigits(text, 0) < 0) return false;
  return text.size() == 2 || (text.size() == 5 && text[2] == u':' && TwoDigits(text, 3) >= 0);
}

// "hh:mm", "hh:mm:ss" or "hh:mm:ss.fff", and the time zone
bool IsTime(TextView text) {
  if (!IsWithin(TwoDigits(text, 0), 0, 23) || text.size() < 5 || text[2] != u':' ||
      !IsWithin(TwoDigits(text, 3), 0, 59))
    return false;
  text.remove_prefix(5);
  if (!text.empty() && text[0] == u':') {
    // A valid TwoDigits at 1 proves that three characters are there to be removed.
    if (!IsWithin(TwoDigits(text, 1), 0, 59)) return false;
    text.remove_prefix(3);
    if (!text.empty() && text[0] == u'.') {
      text.remove_prefix(1);
      if (!SkipDigits(text)) return false;
    }
  }
  return IsTimeZone(text);
}

bool IsTimestamp(TextView text) {
  if (text.size() < 10 || text[4] != u'-' || text[7] != u'-') return false;
  int century = TwoDigits(text, 0), year = TwoDigits(text, 2);
  // Years run from 0100 to 2400. A text such as "2401-01-01" isn't a number either and stays a
  // text.
  if (century < 1 || year < 0 || century * 100 + year > 2400) return false;
  if (!IsWithin(TwoDigits(text, 5), 1, 12) || !IsWithin(TwoDigits(text, 8), 1, 31)) return false;
  return text.size() == 10 || ((text[10] == u'T' || text[10] == u' ') && IsTime(text.substr(11)));
}

int64_t FromDigits(TextView digits, int base, const char16_t* kind, TextView value) {
  uint64_t result = 0;
  for (char16_t c : digits) {
    // KindOf may not have seen this text, so the digits are checked again.
    if (c < u'0' || c >= u'0' + base)
      throw Exception(Concat({u"Invalid ", kind, u" digit \"", TextView(&c, 1), u"\" in value \"", value, u"\""}));
    result = result * uint64_t(base) + uint64_t(c - u'0');
  }
  // The sum is unsigned, so 64 binary ones come out as -1.
  return int64_t(result);
}

[[noreturn]] void RaiseNoNumber(TextView text, const char16_t* kind) {
  throw EConvertError(Concat({u"'", text, u"' is not a valid ", kind, u" value"}));
}

// Hexadecimal numbers have 32 bits.
int64_t FromHex(TextView digits, TextView value) {
  auto bits = TryHex(digits);
  if (!bits || *bits > UINT32_MAX) RaiseNoNumber(value, u"integer");
  // The top bit is the sign: 0xFFFFFFFF gives -1 and 0x7FFFFFFF gives 2147483647. More than 32
  // bits raise an error.
  return int32_t(uint32_t(*bits));
}

std::optional<uint64_t> TryUnsigned(TextView digits) {
  uint64_t value = 0;
  for (char16_t c : digits)
    if (!IsDigit(c) || __builtin_mul_overflow(value, 10u, &value) ||
        __builtin_add_overflow(value, c - u'0', &value))
      return std::nullopt;
  return value;
}

int64_t FromDecimal(TextView text, TextView value) {
  // Underscores are dropped if they group digits correctly. The second call finds none, so it goes
  // no deeper; "1_00" keeps its underscore and raises an error.
  if (text.find(u'_') != TextView::npos && KindOfNumber(text) == vtInteger)
    return FromDecimal(ReplaceAll(text, u"_", u""), value);
  if (auto number = TryInt(text)) return *number;
  // Numbers above the signed range keep their 64 bits and turn negative: 18446744073709551615
  // becomes -1, and a cast to uint64_t brings it back.
  if (auto number = TryUnsigned(text)) return int64_t(*number);
  RaiseNoNumber(value, u"integer");
}

}  // namespace

TYAMLValueType TYAMLScalars::KindOf(TextView text) {
  if (text.empty()) return vtNull;
  char16_t first = text[0];
  // No word in KindOfWord is longer than "false", so longer texts need no comparison.
  if (IsOfClass(first, ccAlpha) || first == u'~') return text.size() <= 5 ? KindOfWord(text) : vtString;
  if (first == u'.' || first == u'+' || first == u'-') {
    if (IsSpecialFloat(text)) return vtFloat;
  } else if (!IsDigit(first)) {
    return vtString;
  }
  if (int digits = ClassOfPrefix(text))
    return CountOfClass(text.substr(2), digits) == text.size() - 2 ? vtInteger : vtString;
  return IsTimestamp(text) ? vtTimestamp : KindOfNumber(text);
}

bool TYAMLScalars::IsPlainText(TextView text) {
  if (text.empty() || text[0] == u'@' || text[0] == u'`' || text[0] == u'%') return false;
  auto strange = std::count_if(text.begin(), text.end(), [](char16_t c) { return IsOfClass(c, ccStrange); });
  // Up to 40 percent of strange characters are allowed, rounded down: 2 of 5 pass, 3 of 7 are 42
  // percent and don't. Texts of one or two characters are exempt.
  return text.size() <= 2 || size_t(strange) * 100 / text.size() <= 40;
}

bool TYAMLScalars::IsJSONNumber(TextView text) {
  TYAMLValueType kind = KindOfNumber(text);
  // KindOfNumber finds no number in an empty text, so text[0] is read after that test.
  if ((kind != vtInteger && kind != vtFloat) || text[0] == u'+' || text.find(u'_') != TextView::npos) return false;
  SkipSign(text);
  // JSON allows no leading zeros: "0" and "-0.5" pass, "007" doesn't.
  return text[0] != u'0' || text.size() == 1 || !IsDigit(text[1]);
}

bool TYAMLScalars::ToBoolean(TextView text) {
  // Everything else is false, without an error.
  return SameText(text, u"true") || SameText(text, u"yes") || SameText(text, u"on");
}

int64_t TYAMLScalars::ToInteger(TextView value) {
  TextView text = Trim(value);
  if (text.empty()) return 0;
  switch (ClassOfPrefix(text)) {
    case ccHexDigit: return FromHex(text.substr(2), value);
    case ccOctalDigit: return FromDigits(text.substr(2), 8, u"octal", value);
    case ccBinaryDigit: return FromDigits(text.substr(2), 2, u"binary", value);
    default: return FromDecimal(text, value);
  }
}

double TYAMLScalars::ToFloat(TextView value) {
  TextView text = Trim(value);
  if (SameText(text, u".nan")) return std::numeric_limits<double>::quiet_NaN();
  // ".nan" has been dealt with, so what IsSpecialFloat accepts here is an infinity. The length
  // test keeps it from reading the first character of an empty text.
  if (text.size() >= 4 && IsSpecialFloat(text)) return text[0] == u'-' ? -INFINITY : INFINITY;
  return TextToDouble(text);
}

int64_t TYAMLScalars::ToCurrency(TextView text) {
  double value = ToFloat(text);
  if (!std::isfinite(value)) return 0;
  // Cents of great amounts are more than a double can tell apart: these digits are read one by one.
  TextView digits = Trim(text);
  // Without a point, the whole text counts as the part before it.
  size_t point = std::min(digits.find(u'.'), digits.size());
  Text scaled(digits.substr(0, point));
  // Moves the point by four places and fills up with zeros: "12.5" becomes "125000".
  for (size_t i = 1; i <= 4; i++) scaled += point + i < digits.size() ? digits[point + i] : u'0';
  // Used for up to four decimals. "1.23456" has five and is rounded below to 12346, and "1e3" gets
  // there because TryInt refuses the "e".
  if (digits.size() <= point + 5)
    if (auto amount = TryInt(scaled)) return *amount;
  // Ten thousand times this limit still fits into 64 bits, as llround needs.
  if (std::fabs(value) >= 922337203685477.0) RaiseNoNumber(text, u"currency");
  return std::llround(value * 10000);
}

Text TYAMLScalars::FromFloat(double value) {
  // These spellings are the ones ToFloat reads back.
  if (std::isnan(value)) return u".nan";
  if (std::isinf(value)) return value < 0 ? u"-.inf" : u".inf";
  return DoubleToText(value);
}

Text TYAMLScalars::FromCurrency(int64_t amount) {
  // Subtracting as unsigned gives the size of the lowest int64_t too, which has no positive
  // counterpart.
  uint64_t size = amount < 0 ? 0 - uint64_t(amount) : uint64_t(amount);
  // The sign is written separately, since the whole part may be 0: -5000 becomes "-0.5".
  Text text = (amount < 0 ? u"-" : u"") + UIntToText(size / 10000);
  if (size % 10000 == 0) return text;
  text += u'.' + IntToText(int64_t(size % 10000), 4);
  // 10500 has the remainder 500, written as "0500", and "1.0500" is cut to "1.05". The remainder
  // isn't 0 here, so a digit always stays behind the point.
  text.resize(text.find_last_not_of(u'0') + 1);
  return text;
}

TYAMLScalar::TYAMLScalar(int64_t value, std::nullptr_t) : Type(vtInteger), Value(IntToText(value)) {}
// Numbers above the signed range are written as they are, and ToInteger returns the same 64 bits
// for them.
TYAMLScalar::TYAMLScalar(uint64_t value, std::nullptr_t) : Type(vtInteger), Value(UIntToText(value)) {}

}  // namespace Orvane
