/*
 * Steps through a text while counting lines and columns, and makes such readers from streams and
 * files. A stream is read to its end and decoded as a whole before the reader exists, so reading
 * characters never touches the stream. One state, with position, line and column, can be set aside
 * and taken up again.
 */
#include "Libraries/Yaml/InputReader.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"

namespace Orvane {
namespace {

// Most pieces are ASCII alone, which is decoded many times faster.
Text DecodeInPieces(BytesView bytes, const TEncoding& encoding) {
  constexpr size_t pieceSize = 1024;
  Text text;
  text.reserve(bytes.size());
  while (bytes.size() > pieceSize) {
    BytesView piece = bytes.substr(0, pieceSize);
    // A character cut by the piece's end is left in `bytes` and begins the next piece. With 2 such
    // bytes, 1022 are decoded now.
    piece.remove_suffix(encoding.IncompleteEnd(piece));
    text += encoding.GetString(piece);
    bytes.remove_prefix(piece.size());
  }
  text += encoding.GetString(bytes);
  return text;
}

}  // namespace

char16_t TInputReader::Read() {
  if (IsEOF()) return u'\0';
  char16_t c = FInput[FState.At++];
  // "\r\n" counts as one break: the "\r" changes neither line nor column, and the "\n" behind it
  // begins the new line.
  if (c == u'\n' || (c == u'\r' && Current() != u'\n'))
    FState.Line++, FState.Column = 1;
  else if (c != u'\r')
    FState.Column++;
  return c;
}

char16_t TInputReader::Read(int count) {
  if (count < 0) throw EArgumentException(u"Input reader cannot read backwards");
  char16_t last = u'\0';
  while (count-- > 0 && !IsEOF()) last = Read();
  return last;
}

void TInputReader::SavePosition() {
  if (FSaved) throw Exception(u"Nested save detected - not supported");
  FSaved = FState;
}

void TInputReader::RestorePosition() {
  if (!FSaved) throw Exception(u"No saved position");
  FState = *FSaved;
  // Frees the place, so that SavePosition() can be called again.
  FSaved.reset();
}

Ref<TInputReader> TInputReaderFactory::CreateFromStream(TStream& stream) {
  const Bytes bytes = stream.ReadToEnd();
  const TEncoding* marked = TEncoding::OfPreamble(bytes);
  const TEncoding& encoding = marked ? *marked : TEncoding::Utf8();
  return Make<TInputReader>(
      DecodeInPieces(BytesView(bytes).substr(marked ? marked->Preamble().size() : 0), encoding));
}

Ref<TInputReader> TInputReaderFactory::CreateFromFile(TextView fileName) {
  TFileStream file(Text(fileName), FileMode::Read);
  return CreateFromStream(file);
}

}  // namespace Orvane
