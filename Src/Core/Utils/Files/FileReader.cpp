#include "Core/Utils/Files/FileReader.h"

#include "Runtime/FileStream.h"
#include "Runtime/LineBreaks.h"

#include <algorithm>

namespace Orvane {

TTextFile TFileReader::ReadFile(TextView fileName, const TEncoding* encoding) {
  TFileStream stream(Text(fileName), FileMode::Read);
  return ReadStream(stream, encoding);
}

TTextFile TFileReader::ReadStream(TStream& stream, const TEncoding* encoding) {
  Bytes bytes = stream.ReadToEnd();
  const TEncoding* marked = TEncoding::OfPreamble(bytes);
  BytesView content = BytesView(bytes).substr(marked ? marked->Preamble().size() : 0);
  if (encoding) return {encoding->GetString(content), encoding, marked != nullptr};

  encoding = marked ? marked : &TEncoding::OfContent(content);
  Text text = encoding->GetString(content);
  // What UTF-8 can't read has become U+FFFD; encoding all of a large file once more would only tell the same.
  const bool isSound = encoding == &TEncoding::Ascii() ||
                       (encoding == &TEncoding::Utf8() && text.find(u'\xFFFD') == Text::npos);
  if (isSound || encoding->GetBytes(text) == content) return {std::move(text), encoding, marked != nullptr};
  // Broken UTF-8 behind a mark, half a character at the end: rewriting the file must not lose that. The ANSI
  // code page has a character for every byte, those of the mark included.
  return {TEncoding::Ansi().GetString(bytes), &TEncoding::Ansi(), false};
}

Bytes TFileReader::ReadFirstLine(TStream& stream) {
  const auto hasLineBreak = [](BytesView bytes) {
    return !LineBreakOf(TEncoding::Detect(bytes).GetString(bytes)).empty();
  };
  Bytes present;
  for (size_t read = 1; read > 0 && !hasLineBreak(present);) {
    const size_t length = present.size(), wanted = std::max<size_t>(length, 4096);
    present.resize(length + wanted);
    read = stream.Read(present.data() + length, wanted);
    present.resize(length + read);
  }
  return present;
}

int TByteInfo::DetectUTF8Encoding(BytesView bytes) {
  const TEncoding& encoding = TEncoding::OfContent(bytes);
  return &encoding == &TEncoding::Ascii() ? 0 : &encoding == &TEncoding::Utf8() ? 1 : 2;
}

}  // namespace Orvane
