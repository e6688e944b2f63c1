#pragma once

#include "Runtime/Text.h"

#include <array>

namespace Orvane {

// What a character can be, as bits. Only ASCII characters are anything.
enum YAMLCharClass : uint16_t {
  ccWhitespace = 1 << 0,  // blank and tab; line breaks are a class of their own
  ccDigit = 1 << 1,
  ccHexDigit = 1 << 2,
  ccAlpha = 1 << 3,
  ccAlphaNumeric = 1 << 4,
  ccLineBreak = 1 << 5,
  ccIdentifier = 1 << 6,
  ccOctalDigit = 1 << 7,
  ccBinaryDigit = 1 << 8,
  ccFlowIndicator = 1 << 9,  // , [ ] { }
  ccPlainStop = 1 << 10,     // what may end a plain scalar, the 0 behind each text included
  ccStrange = 1 << 11,       // of which plain scalars may have only a few
  ccNeedsQuotes = 1 << 12,   // what no text may have that is written without quotes
  ccJSONEscape = 1 << 13,    // what can't stand in a JSON string as it is
  ccNeedsEscape = 1 << 14,   // what only double quotes can hold
};

namespace Detail {
constexpr std::array<uint16_t, 128> MakeCharClasses() {
  std::array<uint16_t, 128> table{};
  auto add = [&](TextView characters, int classes) {
    for (char16_t c : characters) table[c] |= uint16_t(classes);
  };
  for (int c = 0; c < 32; c++) table[c] |= ccNeedsQuotes | ccJSONEscape | ccNeedsEscape;
  add(u" \t", ccWhitespace);
  add(u"\r\n", ccLineBreak | ccPlainStop);
  add(u"01", ccBinaryDigit);
  add(u"01234567", ccOctalDigit);
  add(u"0123456789", ccDigit | ccHexDigit | ccAlphaNumeric | ccIdentifier);
  add(u"ABCDEFabcdef", ccHexDigit);
  add(u"ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz", ccAlpha | ccAlphaNumeric | ccIdentifier);
  add(u"_-", ccIdentifier);
  add(u",[]{}", ccFlowIndicator | ccPlainStop);
  add(u":#", ccPlainStop);
  table[0] |= ccPlainStop;
  add(u"#$%&()*<>\\^|", ccStrange);
  add(u"!\"#%&'*,:>@[\\]`{|}\x7F", ccNeedsQuotes);
  add(u"\"\\", ccJSONEscape);
  add(u"\\\x7F", ccNeedsEscape);
  return table;
}
}  // namespace Detail

inline constexpr std::array<uint16_t, 128> CharClassTable = Detail::MakeCharClasses();

constexpr bool IsOfClass(char16_t c, int classes) { return c < 128 && (CharClassTable[c] & classes) != 0; }

// The length of the run of such characters that a text begins with.
constexpr size_t CountOfClass(TextView text, int classes) {
  size_t count = 0;
  while (count < text.size() && IsOfClass(text[count], classes)) count++;
  return count;
}

struct TYAMLCharUtils {
  static bool IsAlphaNumeric(char16_t c);  // any letter or digit there is, or "_"

  // What stands between the quotes of a JSON string.
  static Text EscapeStringForJSON(TextView text);
  static void EscapeStringForJSON(TextView text, Text& out);
};

}  // namespace Orvane
