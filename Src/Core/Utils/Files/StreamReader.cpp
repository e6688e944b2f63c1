#include "Core/Utils/Files/StreamReader.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"

#include <algorithm>

namespace Orvane {

TStreamReader::TStreamReader(Ref<TStream> stream, const TEncoding& encoding, bool detectMark,
                             size_t blockSize)
    : FStream(std::move(stream)), FEncoding(&encoding), FDetectMark(detectMark),
      FBlockSize(std::max<size_t>(blockSize, 128)) {
  if (!FStream) throw EArgumentNilException(u"Parameter Stream cannot be nil");
}

TStreamReader::TStreamReader(Text fileName, const TEncoding& encoding, bool detectMark, size_t blockSize)
    : TStreamReader(Make<TFileStream>(std::move(fileName), FileMode::Read), encoding, detectMark, blockSize) {
}

TextView TStreamReader::Rest() {
  while (FIndex == FText.size() && FetchBlock()) {
  }
  return TextView(FText).substr(FIndex);
}

// False at the end of the stream.
bool TStreamReader::FetchBlock() {
  if (!FStream) return false;
  Bytes block(FBlockSize, '\0');
  size_t read = FStream->Read(block.data(), block.size());
  FBytes.append(block, 0, read);
  if (FAtStart) {
    constexpr size_t longestMark = 3;
    if (read > 0 && FBytes.size() < longestMark) return true;  // too little to detect the encoding
    SkipMark();
  }
  size_t incomplete = read > 0 ? FEncoding->IncompleteEnd(FBytes) : 0;
  size_t complete = FBytes.size() - incomplete;
  FText = FEncoding->GetString({FBytes.data(), complete});
  FIndex = 0;
  FBytes.erase(0, complete);
  return read > 0;
}

void TStreamReader::SkipMark() {
  FAtStart = false;
  const TEncoding* marked = FDetectMark ? TEncoding::OfPreamble(FBytes) : nullptr;
  if (marked) FEncoding = marked;
  if (FBytes.starts_with(FEncoding->Preamble())) FBytes.erase(0, FEncoding->Preamble().size());
}

int TStreamReader::Peek() {
  TextView rest = Rest();
  return rest.empty() ? End : rest[0];
}

int TStreamReader::Read() {
  int next = Peek();
  if (next != End) FIndex++;
  return next;
}

int TStreamReader::Read(std::span<char16_t> buffer) {
  size_t count = 0;
  while (count < buffer.size()) {
    size_t taken = Rest().copy(&buffer[count], buffer.size() - count);
    if (taken == 0) break;
    FIndex += taken;
    count += taken;
  }
  return count == 0 && EndOfStream() ? End : int(count);
}

Text TStreamReader::ReadLine() {
  Text line;
  for (TextView rest = Rest(); !rest.empty(); rest = Rest()) {
    size_t length = rest.find_first_of(u"\r\n");
    line += rest.substr(0, length);
    if (length == TextView::npos) {
      FIndex += rest.size();
      continue;
    }
    FIndex += length + 1;
    if (rest[length] == u'\r' && Peek() == u'\n') FIndex++;
    break;
  }
  return line;
}

Text TStreamReader::ReadToEnd() {
  Text text;
  for (TextView rest = Rest(); !rest.empty(); rest = Rest()) {
    text += rest;
    FIndex += rest.size();
  }
  return text;
}

void TStreamReader::DiscardBufferedData() {
  FBytes.clear();
  FText.clear();
  FIndex = 0;
}

void TStreamReader::Rewind() {
  DiscardBufferedData();
  FAtStart = true;
  if (FStream) FStream->SetPosition(0);
}

void TStreamReader::Close() {
  DiscardBufferedData();
  FStream = nullptr;
}

}  // namespace Orvane
