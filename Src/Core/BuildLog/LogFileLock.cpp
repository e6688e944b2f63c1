#include "Core/BuildLog/LogFileLock.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NativePath.h"
#include "Runtime/Path.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace Orvane {
namespace {

// When a lock file is deleted, by its previous owner or by anybody, our lock is on a deleted file, and others lock
// a new one.
bool IsStillThere(int handle, const Bytes& path) {
  struct stat opened, found;
  return fstat(handle, &opened) == 0 && stat(path.c_str(), &found) == 0 && opened.st_dev == found.st_dev &&
         opened.st_ino == found.st_ino;
}

}  // namespace

TLogFileLock::TLogFileLock(const Text& logFile) : FPath(ToNativePath(Path::ChangeExtension(logFile, u".pm8lck"))) {
  while (true) {
    FHandle = open(FPath.c_str(), O_RDWR | O_CREAT | O_CLOEXEC | O_NOFOLLOW, 0666);
    if (FHandle < 0) RaiseLastOSError(u"Cannot lock log file " + logFile);
    const bool isLocked = flock(FHandle, LOCK_EX | LOCK_NB) == 0;
    if (isLocked && IsStillThere(FHandle, FPath)) return;
    close(FHandle);
    if (!isLocked) throw Exception(u"Log file is locked by another Pellmar instance");
  }
}

TLogFileLock::~TLogFileLock() {
  if (IsStillThere(FHandle, FPath)) unlink(FPath.c_str());
  close(FHandle);
}

}  // namespace Orvane
