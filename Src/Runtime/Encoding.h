#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// How text becomes bytes and back. Encodings are shared, compared by address, and never freed.
class TEncoding {
public:
  static const TEncoding& Ascii();
  static const TEncoding& Utf8();
  static const TEncoding& Unicode();           // UTF-16, little-endian
  static const TEncoding& BigEndianUnicode();
  // The "ANSI code page" of old files and of tools of Windows: Windows-1252 unless a host changes it at its start.
  // New texts are UTF-8. Every byte survives reading and writing.
  static const TEncoding& Ansi();
  static void SetAnsiCodePage(int codePage);
  // 0 is the ANSI code page. Raises EArgumentException for one that isn't known.
  static const TEncoding& OfCodePage(int codePage);

  // The encoding whose byte-order mark these bytes begin with, or null.
  static const TEncoding* OfPreamble(BytesView bytes);
  // What bytes without a mark are written in: ASCII, UTF-8 when they are well formed, else the ANSI code page.
  static const TEncoding& OfContent(BytesView bytes);
  // The encoding by the byte-order mark; without a mark, by the content.
  static const TEncoding& Detect(BytesView bytes);

  virtual ~TEncoding() = default;
  virtual int CodePage() const = 0;
  virtual BytesView Preamble() const { return {}; }  // its byte-order mark
  virtual Text GetString(BytesView bytes) const = 0;
  virtual Bytes GetBytes(TextView text) const = 0;  // characters that it lacks become "?"
  // How many bytes at the end are the beginning of a character whose rest is still to come.
  virtual size_t IncompleteEnd(BytesView) const { return 0; }
  bool CanEncode(TextView text) const { return GetString(GetBytes(text)) == text; }
};

}  // namespace Orvane
