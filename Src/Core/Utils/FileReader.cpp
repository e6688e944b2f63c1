#include "Core/Utils/FileReader.h"

#include "Runtime/FileStream.h"

namespace Orvane {
namespace {

Text DecodeText(BytesView bytes, const TEncoding*& encoding, bool& hasByteOrderMark) {
  const TEncoding* marked = TEncoding::OfPreamble(bytes);
  hasByteOrderMark = marked != nullptr;
  BytesView content = bytes.substr(marked ? marked->Preamble().size() : 0);
  if (encoding) return encoding->GetString(content);

  encoding = marked ? marked : &TEncoding::OfContent(content);
  Text text = encoding->GetString(content);
  if (encoding->GetBytes(text) == content) return text;
  // Broken UTF-8 behind a mark, half a character at the end: rewriting the file must not lose that. The ANSI
  // code page has a character for every byte, those of the mark included.
  encoding = &TEncoding::Ansi();
  hasByteOrderMark = false;
  return encoding->GetString(bytes);
}

}  // namespace

Text TFileReader::LoadFromFile(TextView fileName) {
  const TEncoding* detected = nullptr;
  return LoadFromFile(fileName, detected);
}

Text TFileReader::LoadFromFile(TextView fileName, const TEncoding*& encoding) {
  bool hasByteOrderMark;
  return LoadFromFile(fileName, encoding, hasByteOrderMark);
}

Text TFileReader::LoadFromFile(TextView fileName, const TEncoding*& encoding, bool& hasByteOrderMark) {
  TFileStream stream(Text(fileName), FileMode::Read);
  return LoadFromStream(stream, encoding, hasByteOrderMark);
}

Text TFileReader::LoadFromStream(TStream& stream) {
  const TEncoding* detected = nullptr;
  return LoadFromStream(stream, detected);
}

Text TFileReader::LoadFromStream(TStream& stream, const TEncoding*& encoding) {
  bool hasByteOrderMark;
  return LoadFromStream(stream, encoding, hasByteOrderMark);
}

Text TFileReader::LoadFromStream(TStream& stream, const TEncoding*& encoding, bool& hasByteOrderMark) {
  return DecodeText(stream.ReadToEnd(), encoding, hasByteOrderMark);
}

int TByteInfo::DetectUTF8Encoding(BytesView bytes) {
  const TEncoding& encoding = TEncoding::OfContent(bytes);
  return &encoding == &TEncoding::Ascii() ? 0 : &encoding == &TEncoding::Utf8() ? 1 : 2;
}

}  // namespace Orvane
