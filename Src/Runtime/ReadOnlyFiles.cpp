#include "Runtime/ReadOnlyFiles.h"

#include "Runtime/Exceptions.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>

namespace Orvane {

bool IsReadOnly(const struct stat& file) { return S_ISREG(file.st_mode) && (file.st_mode & 0222) == 0; }

bool IsReadOnly(int folder, const char* name) {
  struct stat file;
  return fstatat(folder, name, &file, AT_SYMLINK_NOFOLLOW) == 0 && IsReadOnly(file);
}

void RaiseForReadOnly(TextView attempt) { throw EOSError(EACCES, attempt, u"It is read-only"); }

}  // namespace Orvane
