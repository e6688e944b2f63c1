#include "Libraries/Yaml/StreamWriter.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <utility>

namespace Orvane {

TYAMLStreamWriter::TYAMLStreamWriter(TStream& stream, size_t bufferSize, const TEncoding& encoding, bool writeBOM)
    : FStream(&stream), FEncoding(encoding), FBufferSize(std::max<size_t>(bufferSize, 128)) {
  if (writeBOM && stream.GetPosition() == 0) FBuffer = encoding.Preamble();
}

TYAMLStreamWriter::~TYAMLStreamWriter() {
  try {
    Flush();
  } catch (const Exception&) {  // callers who want to hear of errors have flushed before
  }
}

void TYAMLStreamWriter::Write(TextView text) {
  FBuffer += FEncoding.GetBytes(text);
  if (FBuffer.size() >= FBufferSize) Flush();
}

void TYAMLStreamWriter::Flush() {
  const Bytes bytes = std::exchange(FBuffer, {});  // gone also when the stream fails
  if (!bytes.empty()) FStream->WriteAll(bytes);
}

}  // namespace Orvane
