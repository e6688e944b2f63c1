#include "Runtime/NativeRename.h"

#include "Runtime/FileMutex.h"

#include <cerrno>
#include <cstdio>
#include <fcntl.h>
#include <sys/stat.h>

namespace Orvane {

int NativeRename(const Bytes& from, const Bytes& to, TExistingFile existing) {
  if (existing == TExistingFile::IsReplaced) return rename(from.c_str(), to.c_str());
  const int result = renameat2(AT_FDCWD, from.c_str(), AT_FDCWD, to.c_str(), RENAME_NOREPLACE);
  if (result == 0 || errno == EEXIST) return result;
  // Not all file systems can do that. Where they can't, at least our own branches and processes take turns.
  TFileMutex turn(FromUtf8(to));
  struct stat info;
  const bool isFree = lstat(to.c_str(), &info) != 0;
  const bool isMoved = isFree && rename(from.c_str(), to.c_str()) == 0;
  const int error = isFree ? errno : EEXIST;
  turn.Release();  // which may change errno
  errno = error;
  return isMoved ? 0 : -1;
}

}  // namespace Orvane
