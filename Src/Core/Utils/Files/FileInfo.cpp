#include "Core/Utils/Files/FileInfo.h"

#include "Core/Utils/Dates/FileDate.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <atomic>
#include <cerrno>
#include <unistd.h>
#include <zlib.h>

namespace Orvane {
namespace {

// Links are followed; one that leads nowhere is no file.
std::optional<TFileEntry> FindFile(TextView fileName) {
  return FileSystem::FileExists(fileName) ? FileSystem::Find(fileName) : std::nullopt;
}

}  // namespace

TDateTime TFileInfo::GetFileDateTime(TextView fileName) {
  auto entry = FindFile(fileName);
  return entry ? entry->Modified : TDateTime();
}

bool TFileInfo::GetFileInfo(TextView fileName, TDateTime& created, TDateTime& modified, int64_t& size) {
  auto entry = FindFile(fileName);
  if (!entry) return false;
  created = ToFileDate(entry->Created);
  modified = ToFileDate(entry->Modified);
  size = entry->Size;
  return true;
}

Text TFileInfo::GetTemporaryFileName(TextView prefix, TextView folder) {
  // Where the numbers begin only spares tries: a name that is taken is passed over.
  static std::atomic<uint32_t> next{uint32_t(getpid()) << 12};
  Text start =
      Path::Join(folder.empty() ? TPathUtils::GetTemporaryPath() : Text(folder), prefix.substr(0, 3));
  Text name;
  do name = Concat({start, HexText(next++), u".TMP"});
  while (!FileSystem::CreateNew(name));
  return name;
}

Text TFileInfo::GetUniqueTempFile(TextView prefix, TextView extension) {
  try {
    Text start = Path::Join(TPathUtils::GetTemporaryPath(), prefix);
    Text name = Concat({start, extension});
    for (int number = 1; !FileSystem::CreateNew(name); number++)
      name = Concat({start, IntToText(number), extension});
    return name;
  } catch (const EOSError& error) {
    errno = error.Code();
    return {};
  }
}

bool TFileInfo::IsFileSameExceptExt(TextView file1, TextView file2) {
  Text a = Path::ChangeExtension(file1, u"."), b = Path::ChangeExtension(file2, u".");
  return Path::IgnoresCase(a) ? SameText(a, b) : a == b;
}

Text TFileInfo::GetFileCRC(TextView fileName) {
  TFileStream file(Text(fileName), FileMode::Read);
  return GetFileCRC(file);
}

Text TFileInfo::GetFileCRC(TStream& file) {
  unsigned char buffer[65536];
  uLong crc = 0;
  while (size_t read = file.Read(buffer, sizeof buffer)) crc = crc32(crc, buffer, uInt(read));
  return Concat({u"$", HexText(crc, 8)});
}

}  // namespace Orvane
