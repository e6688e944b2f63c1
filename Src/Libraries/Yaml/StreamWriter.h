#pragma once

#include "Runtime/Streams.h"

namespace Orvane {

// Where the writers of the library put their text.
class TYAMLWriter {
public:
  virtual ~TYAMLWriter() = default;
  virtual void Write(TextView text) = 0;
  virtual void WriteLine(TextView text = {}) {
    Write(text);
    Write(FNewLine);
  }
  virtual void Flush() {}
  void SetNewLine(TextView text) { FNewLine = text; }

private:
  Text FNewLine{CrLf};
};

class TYAMLStringWriter final : public TYAMLWriter {
public:
  void Write(TextView text) override { FText += text; }
  const Text& ToString() const { return FText; }

private:
  Text FText;
};

// Text as the bytes of an encoding, gathered before they go to the stream. What is written at once must not end
// inside a pair of surrogates.
class TYAMLStreamWriter final : public TYAMLWriter {
public:
  explicit TYAMLStreamWriter(TStream& stream, size_t bufferSize = 8192,
                             const TEncoding& encoding = TEncoding::Utf8(), bool writeBOM = false);
  ~TYAMLStreamWriter() override;

  void Write(TextView text) override;
  void Flush() override;

private:
  Ref<TStream> FStream;
  const TEncoding& FEncoding;
  size_t FBufferSize;
  Bytes FBuffer;
};

}  // namespace Orvane
