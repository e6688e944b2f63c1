#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>

// The functions are named as in the language, and so have a namespace of their own.
namespace Orvane::VBScript::NumberLibrary {
namespace {

Value ToRange(const Arguments& a, Type type, int64_t lowest, int64_t highest) {
  const int64_t value = a.GetWhole(0);
  if (value < lowest || value > highest) throw Failure(Error::Overflow);
  return Value::Whole(value, type);
}
Value CByte(const Arguments& a) { return ToRange(a, Type::Byte, 0, 255); }
Value CInt(const Arguments& a) { return ToRange(a, Type::Integer, INT16_MIN, INT16_MAX); }
Value CLng(const Arguments& a) { return ToRange(a, Type::Long, INT32_MIN, INT32_MAX); }
Value CSng(const Arguments& a) { return Value::Number(a.GetNumber(0), Type::Single); }
Value CDbl(const Arguments& a) { return Value::Number(a.GetNumber(0)); }
Value CCur(const Arguments& a) { return Value::Number(a.GetNumber(0), Type::Currency); }

// A number of the same type as the argument's.
template <double (*Function)(double)>
Value MapNumber(const Arguments& a) {
  const Value number = a[0].ToNumeric();
  if (number.IsWhole()) return Value::Whole(int64_t(Function(number.GetNumber())), number.GetType());
  return Value::Number(Function(number.GetNumber()), number.GetType());
}

template <double (*Function)(double)>
Value Compute(const Arguments& a) {
  const double result = Function(a.GetNumber(0));
  if (std::isnan(result)) throw Failure(Error::InvalidCall);
  return Value::Number(result);
}

Value Log(const Arguments& a) {
  if (a.GetNumber(0) <= 0) throw Failure(Error::InvalidCall);
  return Compute<std::log>(a);
}

Value Sgn(const Arguments& a) {
  const double number = a.GetNumber(0);
  return Value::Whole(number < 0 ? -1 : number > 0);
}

double PowerOfTen(int64_t digits) {
  if (digits < 0 || digits > 22) throw Failure(Error::InvalidCall);
  return std::pow(10.0, double(digits));
}

// Halves go to the even neighbour.
Value Round(const Arguments& a) {
  const Value number = a[0].ToNumeric();
  if (number.IsWhole()) return number;
  const double scale = PowerOfTen(a.GetWhole(1, 0));
  const double scaled = number.GetNumber() * scale;
  return std::isfinite(scaled) ? Value::Number(std::nearbyint(scaled) / scale, number.GetType()) : number;
}

// The language's own sequence: scripts may rely on its numbers. A negative argument chooses a place in it, 0
// repeats the last number.
Value Rnd(const Arguments& a) {
  uint32_t& state = a.Script.RandomState;
  const double choice = a.Has(0) ? a.GetNumber(0) : 1;
  if (choice < 0) {
    const uint32_t bits = std::bit_cast<uint32_t>(float(choice));
    state = bits + (bits >> 24);
  }
  if (choice != 0) state = (state * 0x43FD43FD + 0xC39EC3) & 0xFFFFFF;
  return Value::Number(double(state) / 0x1000000, Type::Single);
}

Value Randomize(const Arguments& a) {
  const double seed = a.Has(0) ? a.GetNumber(0) : double(ToUnixMilliseconds(UtcNow()) % MillisecondsPerDay);
  const auto bits = std::bit_cast<uint64_t>(seed);
  const uint32_t mixed = uint32_t(bits >> 32) ^ uint32_t(bits);
  uint32_t& state = a.Script.RandomState;
  state = (state & 0xFF) | (((mixed & 0xFFFF) ^ (mixed >> 16)) << 8);
  return {};
}

Value RGB(const Arguments& a) {
  int64_t colour = 0;
  for (size_t i = 0; i < 3; i++) colour |= int64_t(std::min<size_t>(a.GetCount(i), 255)) << (8 * i);
  return Value::Whole(colour, Type::Long);
}

void GroupThousands(Text& digits, size_t end) {
  for (size_t at = end; at > 3;) digits.insert(at -= 3, 1, u',');
}

// Format(number [, digits [, leading zero [, parentheses when negative [, groups]]]])
Text FormatWithDigits(const Arguments& a, double number) {
  const int64_t digits = a.GetWhole(1, -1) < 0 ? 2 : a.GetWhole(1);
  // As the number is shown: 1.005 is a little less, but becomes 1.01.
  const double scale = PowerOfTen(digits), scaled = TextToDouble(NumberToText(std::fabs(number) * scale));
  const double rounded = scaled < 1e15 ? std::round(scaled) / scale : std::fabs(number);
  char buffer[400];
  char* end = std::to_chars(buffer, std::end(buffer), rounded, std::chars_format::fixed, int(digits)).ptr;
  Text text(&buffer[0], end);
  if (a.GetWhole(4, -2) != 0) GroupThousands(text, std::min(text.find(u'.'), text.size()));
  if (a.GetWhole(2, -2) == 0 && text.starts_with(u"0.")) text.erase(0, 1);
  if (number >= 0 || rounded == 0) return text;
  return a.GetWhole(3, 0) == -1 ? Concat({u"(", text, u")"}) : u"-" + text;
}
Value FormatNumber(const Arguments& a) { return a.Return(FormatWithDigits(a, a.GetNumber(0))); }
Value FormatPercent(const Arguments& a) { return a.Return(FormatWithDigits(a, a.GetNumber(0) * 100) + u"%"); }

// Negative amounts stand in parentheses unless that is declined.
Value FormatCurrency(const Arguments& a) {
  const double number = a.GetNumber(0);
  const Text amount = u"$" + FormatWithDigits(a, std::fabs(number));
  if (number >= 0 || amount.find_first_of(u"123456789") == Text::npos) return a.Return(amount);
  return a.Return(a.GetWhole(3, -2) != 0 ? Concat({u"(", amount, u")"}) : u"-" + amount);
}

constexpr BuiltIn NumberTable[] = {
    {u"CByte", CByte, 1, 1}, {u"CInt", CInt, 1, 1}, {u"CLng", CLng, 1, 1}, {u"CSng", CSng, 1, 1},
    {u"CDbl", CDbl, 1, 1}, {u"CCur", CCur, 1, 1},
    {u"Abs", MapNumber<std::fabs>, 1, 1, true}, {u"Int", MapNumber<std::floor>, 1, 1, true},
    {u"Fix", MapNumber<std::trunc>, 1, 1, true}, {u"Round", Round, 1, 2, true}, {u"Sgn", Sgn, 1, 1},
    {u"Sqr", Compute<std::sqrt>, 1, 1}, {u"Exp", Compute<std::exp>, 1, 1}, {u"Log", Log, 1, 1},
    {u"Sin", Compute<std::sin>, 1, 1}, {u"Cos", Compute<std::cos>, 1, 1}, {u"Tan", Compute<std::tan>, 1, 1},
    {u"Atn", Compute<std::atan>, 1, 1}, {u"Rnd", Rnd, 0, 1, false, true},
    {u"Randomize", Randomize, 0, 1, false, true},
    {u"RGB", RGB, 3, 3}, {u"FormatNumber", FormatNumber, 1, 5}, {u"FormatPercent", FormatPercent, 1, 5},
    {u"FormatCurrency", FormatCurrency, 1, 5}};

}  // namespace
}  // namespace Orvane::VBScript::NumberLibrary

std::span<const Orvane::VBScript::BuiltIn> Orvane::VBScript::NumberFunctions() {
  return NumberLibrary::NumberTable;
}
