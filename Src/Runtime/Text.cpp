#include "Runtime/Text.h"

#include <unicode/uchar.h>

namespace Orvane {
namespace {

constexpr char32_t Replacement = 0xFFFD;

void AppendUtf8(Bytes& out, char32_t c) {
  if (c < 0x80) {
    out += char(c);
    return;
  }
  int trailing = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  static constexpr unsigned char lead[] = {0, 0xC0, 0xE0, 0xF0};
  out += char(lead[trailing] | (c >> (6 * trailing)));
  while (trailing-- > 0) out += char(0x80 | ((c >> (6 * trailing)) & 0x3F));
}

// Reads one character at `i` and moves past it. Of a broken sequence only the part that could have begun a
// character is passed over, so that what follows is read as it stands.
char32_t NextUtf8(BytesView bytes, size_t& i) {
  auto byte = [&](size_t at) { return at < bytes.size() ? (unsigned char)bytes[at] : 0u; };
  unsigned lead = byte(i++);
  if (lead < 0x80) return lead;
  int trailing = lead >= 0xC2 && lead <= 0xDF   ? 1
                 : (lead & 0xF0) == 0xE0        ? 2
                 : lead >= 0xF0 && lead <= 0xF4 ? 3
                                                : 0;
  if (trailing == 0) return Replacement;
  unsigned lowest = lead == 0xE0 ? 0xA0 : lead == 0xF0 ? 0x90 : 0x80;
  unsigned highest = lead == 0xED ? 0x9F : lead == 0xF4 ? 0x8F : 0xBF;
  char32_t c = lead & (0x3F >> trailing);
  for (; trailing > 0; trailing--, lowest = 0x80, highest = 0xBF) {
    unsigned next = byte(i);
    if (next < lowest || next > highest) return Replacement;
    c = c << 6 | (next & 0x3F);
    i++;
  }
  return c;
}

char32_t NextUtf16(TextView text, size_t& i) {
  char16_t c = text[i++];
  if (IsHighSurrogate(c) && i < text.size() && IsLowSurrogate(text[i]))
    return 0x10000 + ((c & 0x3FFu) << 10) + (text[i++] & 0x3FFu);
  return IsHighSurrogate(c) || IsLowSurrogate(c) ? Replacement : char32_t(c);
}

// Most text is ASCII, at least at its beginning: that goes several times faster.
template <class Out, class In>
Out CopyAsciiStart(In in) {
  Out out(in.size(), 0);
  size_t i = 0;
  for (; i < in.size() && std::make_unsigned_t<typename In::value_type>(in[i]) < 0x80; i++) out[i] = in[i];
  out.resize(i);
  return out;
}

template <class Map>
Text MapUnits(TextView text, Map map) {
  Text out(text);
  for (char16_t& c : out) c = map(c);
  return out;
}

// Maps whole characters, and leaves alone the few whose other case has another length.
template <class Map>
Text MapCharacters(TextView text, Map map) {
  Text out(text);
  for (size_t i = 0; i < out.size();) {
    size_t start = i;
    char32_t from = NextUtf16(text, i);
    char32_t to = char32_t(map(UChar32(from)));
    if (to == from || from == Replacement || (to < 0x10000) != (from < 0x10000)) continue;
    Text mapped;
    AppendCharacter(mapped, to);
    out.replace(start, mapped.size(), mapped);
  }
  return out;
}

bool IsBlank(char16_t c) { return c <= u' '; }

}  // namespace

void AppendCharacter(Text& text, char32_t character) {
  if (character < 0x10000) {
    text += char16_t(character);
  } else {
    text += char16_t(0xD7C0 + (character >> 10));
    text += char16_t(0xDC00 + (character & 0x3FF));
  }
}

Text FromUtf8(BytesView bytes) {
  Text out = CopyAsciiStart<Text>(bytes);
  for (size_t i = out.size(); i < bytes.size();) AppendCharacter(out, NextUtf8(bytes, i));
  return out;
}

Bytes ToUtf8(TextView text) {
  Bytes out = CopyAsciiStart<Bytes>(text);
  for (size_t i = out.size(); i < text.size();) AppendUtf8(out, NextUtf16(text, i));
  return out;
}

Text LowerAscii(TextView text) { return MapUnits(text, [](char16_t c) { return LowerAscii(c); }); }
Text UpperAscii(TextView text) { return MapUnits(text, [](char16_t c) { return UpperAscii(c); }); }
Text LowerCase(TextView text) { return MapCharacters(text, u_tolower); }
Text UpperCase(TextView text) { return MapCharacters(text, u_toupper); }

int CompareText(TextView a, TextView b) {
  size_t common = a.size() < b.size() ? a.size() : b.size();
  for (size_t i = 0; i < common; i++)
    if (int difference = LowerAscii(a[i]) - LowerAscii(b[i])) return difference;
  return a.size() == b.size() ? 0 : a.size() < b.size() ? -1 : 1;
}

bool SameText(TextView a, TextView b) { return a.size() == b.size() && CompareText(a, b) == 0; }

bool StartsText(TextView text, TextView start) { return SameText(text.substr(0, start.size()), start); }

bool EndsText(TextView text, TextView end) {
  return text.size() >= end.size() && SameText(text.substr(text.size() - end.size()), end);
}

size_t Pos(TextView part, TextView text, size_t start) {
  if (part.empty() || start == 0) return 0;
  return text.find(part, start - 1) + 1;  // "nowhere" is the highest number, and so becomes 0
}

size_t PosText(TextView part, TextView text, size_t start) {
  return part.empty() ? 0 : Pos(LowerAscii(part), LowerAscii(text), start);
}

Text Copy(TextView text, size_t start, size_t count) {
  size_t from = start > 0 ? start - 1 : 0;
  return from < text.size() ? Text(text.substr(from, count)) : Text();
}

TextView TrimLeft(TextView text) {
  while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
  return text;
}

TextView TrimRight(TextView text) {
  while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
  return text;
}

TextView Trim(TextView text) { return TrimLeft(TrimRight(text)); }

Text ReplaceAll(TextView text, TextView part, TextView by) {
  Text out;
  size_t from = 0;
  for (size_t at; (at = Pos(part, text, from + 1)) != 0; from = at - 1 + part.size())
    out.append(text, from, at - 1 - from).append(by);
  out.append(text, from);
  return out;
}

Text Concat(std::initializer_list<TextView> parts) {
  size_t length = 0;
  for (TextView part : parts) length += part.size();
  Text out;
  out.reserve(length);
  for (TextView part : parts) out += part;
  return out;
}

Text Join(const std::vector<Text>& parts, TextView separator) {
  Text out;
  for (const Text& part : parts) {
    if (&part != &parts.front()) out += separator;
    out += part;
  }
  return out;
}

std::vector<Text> Split(TextView text, char16_t separator) {
  std::vector<Text> parts;
  size_t from = 0;
  for (size_t at; (at = text.find(separator, from)) != TextView::npos; from = at + 1)
    parts.emplace_back(text.substr(from, at - from));
  parts.emplace_back(text.substr(from));
  return parts;
}

std::vector<TextView> SplitLines(TextView text) {
  std::vector<TextView> lines;
  for (size_t from = 0; from < text.size();) {
    size_t end = text.find_first_of(CrLf, from);
    if (end == TextView::npos) end = text.size();
    lines.push_back(text.substr(from, end - from));
    from = end + (text.substr(end, 2) == CrLf ? 2 : 1);
  }
  return lines;
}

}  // namespace Orvane
