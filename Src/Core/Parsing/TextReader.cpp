#include "Core/Parsing/TextReader.h"

#include "Runtime/Streams.h"

namespace Orvane {

TTextReader::TTextReader(TStream& stream) {
  const Bytes bytes = stream.ReadToEnd();
  const TEncoding& encoding = TEncoding::Detect(bytes);
  BytesView text = bytes;
  if (text.starts_with(encoding.Preamble())) text.remove_prefix(encoding.Preamble().size());
  FLoaded = encoding.GetString(text);
  FContent = FLoaded;
  Rewind();
}

char16_t TTextReader::ReadReverse() {
  if (FContent.empty() || FPlace.Offset < 1) return u'\0';
  char16_t c = Current();
  FPlace.Offset--;
  if (c == u'\n') FPlace.Line--;
  return c;
}

bool TTextReader::ReadTo(char16_t wanted) {
  for (;;) {
    char16_t c = Read();
    if (c == wanted) return true;
    if (c == u'\0') return false;
  }
}

bool TTextReader::Pop() {
  if (FStack.empty()) return false;
  FPlace = FStack.back();
  FStack.pop_back();
  return true;
}

bool TTextReader::PopAll() {
  if (FStack.empty()) return false;
  FPlace = FStack.front();
  FStack.clear();
  return true;
}

void TTextReader::Drop() {
  if (!FStack.empty()) FStack.pop_back();
}

}  // namespace Orvane
