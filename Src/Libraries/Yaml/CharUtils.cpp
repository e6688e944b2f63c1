/*
 * Escapes text for JSON strings by copying the stretches between special characters whole and
 * writing an escape for each of those.
 */
#include "Libraries/Yaml/CharUtils.h"

#include "Runtime/Numbers.h"

#include <unicode/uchar.h>

namespace Orvane {
namespace {

void AppendJSONEscape(char16_t c, Text& out) {
  // Both strings go by position: a tab, second in the first, finds "t", second in the other.
  constexpr TextView characters = u"\b\t\n\f\r\"\\", letters = u"btnfr\"\\";
  out += u'\\';
  if (size_t at = characters.find(c); at != TextView::npos)
    out += letters[at];
  else
    out += u'u' + HexText(c, 4);
}

}  // namespace

bool TYAMLCharUtils::IsAlphaNumeric(char16_t c) { return u_isalnum(c) || c == u'_'; }

Text TYAMLCharUtils::EscapeStringForJSON(TextView text) {
  Text out;
  EscapeStringForJSON(text, out);
  return out;
}

void TYAMLCharUtils::EscapeStringForJSON(TextView text, Text& out) {
  size_t done = 0;
  for (size_t i = 0; i < text.size(); i++) {
    char16_t c = text[i];
    if (!IsOfClass(c, ccJSONEscape) && !IsHighSurrogate(c) && !IsLowSurrogate(c)) continue;
    out += text.substr(done, i - done);
    AppendJSONEscape(c, out);
    done = i + 1;
  }
  out += text.substr(done);
}

}  // namespace Orvane
