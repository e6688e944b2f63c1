#pragma once

#include "Runtime/Encoding.h"
#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

enum class SeekOrigin { Beginning, Current, End };

// Bytes one after the other. `Read` and `Write` may do less than they were asked for; the `…All` forms may not.
class TStream : public TObject {
public:
  virtual size_t Read(void* buffer, size_t count) = 0;
  virtual size_t Write(const void* buffer, size_t count) = 0;
  virtual int64_t Seek(int64_t offset, SeekOrigin origin) = 0;  // the new position
  virtual void SetSize(int64_t size) = 0;
  virtual int64_t GetSize();

  int64_t GetPosition() { return Seek(0, SeekOrigin::Current); }
  void SetPosition(int64_t position) { Seek(position, SeekOrigin::Beginning); }

  void ReadAll(void* buffer, size_t count);        // raises EStreamError when the stream ends before
  void WriteAll(const void* buffer, size_t count);  // raises EStreamError when not all could be written
  void WriteAll(BytesView bytes) { WriteAll(bytes.data(), bytes.size()); }
  Bytes ReadToEnd();
  int64_t CopyFrom(TStream& source);  // from the source's position to its end
};

class TMemoryStream : public TStream {
public:
  TMemoryStream() = default;
  explicit TMemoryStream(Bytes content) : FContent(std::move(content)) {}

  size_t Read(void* buffer, size_t count) override;
  size_t Write(const void* buffer, size_t count) override;
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void SetSize(int64_t size) override;

  const Bytes& Content() const { return FContent; }

private:
  Bytes FContent;
  size_t FPosition = 0;
};

// A text as the bytes of an encoding.
class TStringStream : public TMemoryStream {
public:
  explicit TStringStream(TextView text = {}, const TEncoding& encoding = TEncoding::Unicode())
      : TMemoryStream(encoding.GetBytes(text)), FEncoding(encoding) {}
  const TEncoding& GetEncoding() const { return FEncoding; }

private:
  const TEncoding& FEncoding;
};

}  // namespace Orvane
