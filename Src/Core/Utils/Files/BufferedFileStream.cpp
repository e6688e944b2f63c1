#include "Core/Utils/Files/BufferedFileStream.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <cerrno>
#include <cstring>

namespace Orvane {
namespace {

size_t RoundPageSize(size_t wanted) {
  constexpr size_t unit = 1024, most = 32 * unit;
  return wanted >= most ? most : (wanted + unit - 1) / unit * unit;
}

[[noreturn]] void RaiseSeekError(const TFileStream& file) {
  throw EOSError(EINVAL, Concat({u"Cannot seek in file \"", file.GetFileName(), u"\""}));
}

}  // namespace

TBufferedFileStream::TBufferedFileStream(Text fileName, FileMode mode, size_t bufferSize)
    : TBufferedFileStream(Make<TFileStream>(std::move(fileName), mode), bufferSize) {}

TBufferedFileStream::TBufferedFileStream(Ref<TFileStream> file, size_t bufferSize)
    : FFile(std::move(file)), FBufferSize(bufferSize), FBuffer(new char[bufferSize]) {}

TBufferedFileStream::~TBufferedFileStream() {
  try {
    FlushBuffer();
  } catch (const Exception&) {
    // Callers who want to hear of errors have flushed before.
  }
}

size_t TBufferedFileStream::Read(void* buffer, size_t count) {
  char* to = static_cast<char*>(buffer);
  size_t left = count;
  while (left > 0) {
    size_t taken = TakeBuffered(to, left);
    if (taken == 0 && left >= FBufferSize) {
      taken = ReadFile(to, left);
      FPosition += int64_t(taken);
    } else if (taken == 0) {
      FillBuffer();
      taken = TakeBuffered(to, left);
    }
    if (taken == 0) break;
    to += taken, left -= taken;
  }
  return count - left;
}

size_t TBufferedFileStream::TakeBuffered(char* to, size_t count) {
  if (FPosition < FBufferStart || FPosition >= BufferEnd()) return 0;
  count = std::min(count, size_t(BufferEnd() - FPosition));
  std::memcpy(to, FBuffer.get() + (FPosition - FBufferStart), count);
  FPosition += int64_t(count);
  return count;
}

size_t TBufferedFileStream::ReadFile(char* to, size_t count) {
  FlushBuffer();
  FFile->SetPosition(FPosition);
  return FFile->Read(to, count);
}

void TBufferedFileStream::FillBuffer() {
  EmptyBuffer();
  FBufferLength = ReadFile(FBuffer.get(), FBufferSize);
}

void TBufferedFileStream::EmptyBuffer() {
  FlushBuffer();
  FBufferStart = FPosition;
  FBufferLength = 0;
}

size_t TBufferedFileStream::Write(const void* buffer, size_t count) {
  if (count == 0) return 0;
  bool joins = FPosition >= FBufferStart && FPosition <= BufferEnd();
  if (!joins || FPosition + int64_t(count) > FBufferStart + int64_t(FBufferSize)) EmptyBuffer();
  if (count > FBufferSize) {
    FFile->SetPosition(FPosition);
    FFile->WriteAll(buffer, count);
    FPosition += int64_t(count);
    return count;
  }
  std::memcpy(FBuffer.get() + (FPosition - FBufferStart), buffer, count);
  FPosition += int64_t(count);
  FBufferLength = std::max(FBufferLength, size_t(FPosition - FBufferStart));
  FModified = true;
  return count;
}

void TBufferedFileStream::FlushBuffer() {
  if (!FModified) return;
  FFile->SetPosition(FBufferStart);
  FFile->WriteAll(FBuffer.get(), FBufferLength);
  FModified = false;
}

int64_t TBufferedFileStream::PositionOf(int64_t offset, SeekOrigin origin) {
  int64_t base = origin == SeekOrigin::Beginning ? 0 : origin == SeekOrigin::End ? GetSize() : FPosition;
  if (base + offset < 0) RaiseSeekError(*FFile);
  return base + offset;
}

int64_t TBufferedFileStream::Seek(int64_t offset, SeekOrigin origin) {
  return FPosition = PositionOf(offset, origin);
}

int64_t TBufferedFileStream::GetSize() {
  int64_t size = FFile->GetSize();
  return FModified ? std::max(size, BufferEnd()) : size;
}

void TBufferedFileStream::SetSize(int64_t size) {
  EmptyBuffer();
  FFile->SetSize(size);
  FPosition = std::min(FPosition, size);
}

TpsBufferedFileStream::TpsBufferedFileStream(Text fileName, FileMode mode, size_t pageSize)
    : TBufferedFileStream(std::move(fileName), mode, RoundPageSize(pageSize)) {}

TpsBufferedFileStream::TpsBufferedFileStream(Ref<TFileStream> file, size_t pageSize)
    : TBufferedFileStream(std::move(file), RoundPageSize(pageSize)) {}

TpsBufferedFileStream::~TpsBufferedFileStream() {
  try {
    Commit();
  } catch (const Exception&) {
    // Callers who want to hear of errors have flushed before.
  }
}

int64_t TpsBufferedFileStream::Seek(int64_t offset, SeekOrigin origin) {
  if (PositionOf(offset, origin) > GetSize()) RaiseSeekError(File());
  return TBufferedFileStream::Seek(offset, origin);
}

void TpsBufferedFileStream::Commit() {
  FlushBuffer();
  File().Flush();
}

}  // namespace Orvane
