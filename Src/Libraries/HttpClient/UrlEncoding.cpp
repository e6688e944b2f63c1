/*
 * Converts text to and from percent escapes, working on the bytes of its UTF-8 form, so a
 * character outside ASCII becomes one escape for each of its bytes. Decoding and path escaping
 * share EscapedByte to tell an escape from a stray percent sign.
 */
#include "Libraries/HttpClient/UrlEncoding.h"

#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

bool IsUnreserved(char c) {
  const char16_t lower = LowerAscii(char16_t(c));
  return IsDigit(char16_t(c)) || (lower >= u'a' && lower <= u'z') || BytesView("-._~").find(c) != BytesView::npos;
}

bool IsLegalInPath(char c) { return c > ' ' && c < 0x7F && BytesView("\"#<>\\^`|").find(c) == BytesView::npos; }

void AppendEscaped(Text& text, char byte) { text += u'%' + HexText((unsigned char)byte, 2); }

// The byte that is escaped here, if one is.
std::optional<Bytes> EscapedByte(BytesView text) {
  if (!text.starts_with('%') || text.size() < 3) return std::nullopt;
  return TryHexBytes(FromUtf8(text.substr(1, 2)));
}

}  // namespace

Text UrlEncode(TextView text) {
  Text encoded;
  for (char byte : ToUtf8(text)) {
    if (IsUnreserved(byte)) encoded += char16_t(byte);
    else if (byte == ' ') encoded += u'+';
    else AppendEscaped(encoded, byte);
  }
  return encoded;
}

Text UrlDecode(TextView text) {
  Bytes decoded;
  const Bytes encoded = ToUtf8(text);
  for (size_t i = 0; i < encoded.size(); i++) {
    // A percent sign without two hex digits behind it is no escape and is kept as text.
    if (const auto byte = EscapedByte(BytesView(encoded).substr(i))) {
      decoded += *byte;
      // With the loop's own step this passes all three bytes: after "%41" at 0 it goes on at 3.
      i += 2;
    } else {
      decoded += encoded[i] == '+' ? ' ' : encoded[i];
    }
  }
  return FromUtf8(decoded);
}

Text EscapePath(TextView path) {
  Text escaped;
  const Bytes bytes = ToUtf8(path);
  for (size_t i = 0; i < bytes.size(); i++) {
    // Only a percent sign that starts no escape is escaped itself: "a%20b" stays, "50% off"
    // becomes "50%25%20off".
    const bool isLonePercent = bytes[i] == '%' && !EscapedByte(BytesView(bytes).substr(i));
    if (IsLegalInPath(bytes[i]) && !isLonePercent) escaped += char16_t(bytes[i]);
    else AppendEscaped(escaped, bytes[i]);
  }
  return escaped;
}

}  // namespace Orvane
