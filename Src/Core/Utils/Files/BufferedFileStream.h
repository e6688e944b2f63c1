#pragma once

#include "Runtime/FileStream.h"

#include <memory>

namespace Orvane {

// A file whose many small reads and writes become few large ones. What it holds back is written by
// `FlushBuffer` and when the stream goes; only the first can tell of a full disk.
class TBufferedFileStream : public TStream {
public:
  TBufferedFileStream(Text fileName, FileMode mode, size_t bufferSize);
  TBufferedFileStream(Ref<TFileStream> file, size_t bufferSize);  // begins at position 0
  ~TBufferedFileStream() override;

  size_t Read(void* buffer, size_t count) override;         // less than `count` only at the end
  size_t Write(const void* buffer, size_t count) override;  // all of it
  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void SetSize(int64_t size) override;  // a position behind the new end moves there
  int64_t GetSize() override;
  void FlushBuffer();

protected:
  TFileStream& File() { return *FFile; }
  int64_t PositionOf(int64_t offset, SeekOrigin origin);  // raises for one before the beginning

private:
  size_t TakeBuffered(char* to, size_t count);
  size_t ReadFile(char* to, size_t count);
  void FillBuffer();
  void EmptyBuffer();
  int64_t BufferEnd() const { return FBufferStart + int64_t(FBufferLength); }

  Ref<TFileStream> FFile;
  int64_t FPosition = 0;
  // The buffer mirrors this range of the file.
  const size_t FBufferSize;
  std::unique_ptr<char[]> FBuffer;
  int64_t FBufferStart = 0;
  size_t FBufferLength = 0;
  bool FModified = false;
};

// The same in pages of whole kilobytes, up to 32 of them. It never goes behind the file's end, and what it
// has written is on the disk itself once it is committed or gone.
class TpsBufferedFileStream : public TBufferedFileStream {
public:
  TpsBufferedFileStream(Text fileName, FileMode mode, size_t pageSize);
  TpsBufferedFileStream(Ref<TFileStream> file, size_t pageSize);
  ~TpsBufferedFileStream() override;

  int64_t Seek(int64_t offset, SeekOrigin origin) override;
  void Commit();
};
using TpsBufferedHandleStream = TpsBufferedFileStream;

}  // namespace Orvane
