#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

namespace Orvane {

// Text inside the system is UTF-16; positions that users see count its units from 1, and 0 means "not found".
using Text = std::u16string;
using TextView = std::u16string_view;
using Bytes = std::string;
using BytesView = std::string_view;

inline constexpr TextView CrLf = u"\r\n";

// UTF-8 is spoken only at the edges: operating system, files, XML, terminal.
// What is not valid on one side becomes U+FFFD on the other.
Text FromUtf8(BytesView bytes);
Bytes ToUtf8(TextView text);
void AppendCharacter(Text& text, char32_t character);  // by two units if it needs them

constexpr char16_t LowerAscii(char16_t c) { return c >= u'A' && c <= u'Z' ? char16_t(c + 32) : c; }
constexpr char16_t UpperAscii(char16_t c) { return c >= u'a' && c <= u'z' ? char16_t(c - 32) : c; }
constexpr bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
constexpr bool IsHighSurrogate(char16_t c) { return (c & 0xFC00) == 0xD800; }
constexpr bool IsLowSurrogate(char16_t c) { return (c & 0xFC00) == 0xDC00; }
// Half a character, which UTF-8 can't say.
constexpr bool IsLoneSurrogate(TextView text, size_t at) {
  if (IsHighSurrogate(text[at])) return at + 1 == text.size() || !IsLowSurrogate(text[at + 1]);
  return IsLowSurrogate(text[at]) && (at == 0 || !IsHighSurrogate(text[at - 1]));
}

// "Ignoring case" folds the letters A to Z alone, unless a routine says otherwise.
Text LowerAscii(TextView text);
Text UpperAscii(TextView text);
int CompareText(TextView a, TextView b);  // ignoring case; negative, 0 or positive
bool SameText(TextView a, TextView b);    // ignoring case
bool StartsText(TextView text, TextView start);
bool EndsText(TextView text, TextView end);

// All letters, one to one: the length never changes.
Text LowerCase(TextView text);
Text UpperCase(TextView text);

// The position of `part` at or after `start`; an empty part is never found.
size_t Pos(TextView part, TextView text, size_t start = 1);
size_t PosText(TextView part, TextView text, size_t start = 1);  // ignoring case

// At most `count` units from the position `start` on; parts outside the text are just not there.
Text Copy(TextView text, size_t start, size_t count = TextView::npos);

// Without the blanks and control characters at both ends.
TextView Trim(TextView text);
TextView TrimLeft(TextView text);
TextView TrimRight(TextView text);

Text ReplaceAll(TextView text, TextView part, TextView by);
Text Concat(std::initializer_list<TextView> parts);
Text Join(const std::vector<Text>& parts, TextView separator);
std::vector<Text> Split(TextView text, char16_t separator);  // an empty text has one empty part

// The lines of a text, cut at CR, LF or CR LF; a line break at the very end opens no further line.
std::vector<TextView> SplitLines(TextView text);

}  // namespace Orvane
