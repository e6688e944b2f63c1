#pragma once

#include "Runtime/Streams.h"

#include <span>

namespace Orvane {

// Reads any stream as text, block by block: by its byte-order mark, or where it has none in the encoding
// given. The stream is held for as long as the reader needs it, and stands somewhere behind what was read.
class TStreamReader {
public:
  static constexpr int End = -1;

  explicit TStreamReader(Ref<TStream> stream, const TEncoding& encoding = TEncoding::Utf8(),
                         bool detectMark = true, size_t blockSize = 4096);
  explicit TStreamReader(Text fileName, const TEncoding& encoding = TEncoding::Utf8(), bool detectMark = true,
                         size_t blockSize = 4096);

  int Peek();  // the next character, or End
  int Read();
  int Read(std::span<char16_t> buffer);  // how many there were, or End
  int ReadBlock(std::span<char16_t> buffer) { return Read(buffer); }
  Text ReadLine();  // without its CR, LF or CR LF
  Text ReadToEnd();
  bool EndOfStream() { return Peek() == End; }

  void DiscardBufferedData();  // after the stream was moved
  void Rewind();
  void Close();
  const TEncoding& GetEncoding() const { return *FEncoding; }  // the one found, once something was read

private:
  TextView Rest();  // what is decoded; it is empty only at the end
  bool FetchBlock();
  void SkipMark();

  Ref<TStream> FStream;
  const TEncoding* FEncoding;
  bool FDetectMark;
  bool FAtStart = true;
  size_t FBlockSize;
  Bytes FBytes;  // the beginning of a character whose rest is still in the stream
  Text FText;
  size_t FIndex = 0;  // of the next character
};

}  // namespace Orvane
