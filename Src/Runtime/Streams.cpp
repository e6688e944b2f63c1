#include "Runtime/Streams.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <cstring>

namespace Orvane {

int64_t TStream::GetSize() {
  int64_t position = GetPosition();
  int64_t size = Seek(0, SeekOrigin::End);
  SetPosition(position);
  return size;
}

void TStream::ReadAll(void* buffer, size_t count) {
  for (char* to = static_cast<char*>(buffer); count > 0;) {
    size_t read = Read(to, count);
    if (read == 0) throw EStreamError(u"Stream read error");
    to += read, count -= read;
  }
}

void TStream::WriteAll(const void* buffer, size_t count) {
  for (const char* from = static_cast<const char*>(buffer); count > 0;) {
    size_t written = Write(from, count);
    if (written == 0) throw EStreamError(u"Stream write error");
    from += written, count -= written;
  }
}

Bytes TStream::ReadToEnd() {
  Bytes bytes;
  // The size is only a hint: files grow meanwhile, and pipes have none.
  const int64_t size = GetSize();
  size_t room = size > 0 ? size_t(std::max<int64_t>(size - GetPosition(), 0)) + 1 : 4096;
  size_t length = 0;
  for (size_t read = 1; read > 0; length += read) {
    if (length == bytes.size()) bytes.resize(length + room), room = std::max<size_t>(length, 4096);
    read = Read(bytes.data() + length, bytes.size() - length);
  }
  bytes.resize(length);
  return bytes;
}

int64_t TStream::CopyFrom(TStream& source) {
  char buffer[65536];
  int64_t total = 0;
  while (size_t read = source.Read(buffer, sizeof buffer)) {
    WriteAll(buffer, read);
    total += int64_t(read);
  }
  return total;
}

size_t TMemoryStream::Read(void* buffer, size_t count) {
  count = FPosition < FContent.size() ? std::min(count, FContent.size() - FPosition) : 0;
  std::memcpy(buffer, FContent.data() + std::min(FPosition, FContent.size()), count);
  FPosition += count;
  return count;
}

size_t TMemoryStream::Write(const void* buffer, size_t count) {
  if (FPosition + count > FContent.size()) FContent.resize(FPosition + count);
  std::memcpy(FContent.data() + FPosition, buffer, count);
  FPosition += count;
  return count;
}

int64_t TMemoryStream::Seek(int64_t offset, SeekOrigin origin) {
  int64_t base =
      origin == SeekOrigin::Beginning ? 0 : int64_t(origin == SeekOrigin::End ? FContent.size() : FPosition);
  if (base + offset < 0) throw EStreamError(u"Stream seek error");
  FPosition = size_t(base + offset);
  return int64_t(FPosition);
}

void TMemoryStream::SetSize(int64_t size) {
  FContent.resize(size_t(size));
  FPosition = std::min(FPosition, FContent.size());
}

}  // namespace Orvane
