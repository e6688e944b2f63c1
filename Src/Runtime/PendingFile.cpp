#include "Runtime/PendingFile.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/Path.h"

#include <cerrno>
#include <sys/stat.h>

namespace Orvane {

TPendingFile::TPendingFile(const Text& path) : FPath(FileSystem::Canonical(path)) {
  if (FileSystem::DirectoryExists(FPath)) throw EOSError(EISDIR, Concat({u"Cannot save file \"", path, u"\""}));
  FileSystem::CreateDirectories(Path::Folder(FPath));
  struct stat old{};
  if (FileSystem::FileExists(FPath)) {
    const auto present = Make<TFileStream>(FPath, FileMode::Write);  // refused now rather than after the download
    if (fstat(present->GetHandle(), &old) == 0 && !S_ISREG(old.st_mode)) {
      FStream = present;
      return;
    }
  }
  FTemporary = Concat({Path::Folder(FPath), u".unfinished-", NewGUIDString()});
  const auto file = Make<TFileStream>(FTemporary, FileMode::CreateNew);
  if (old.st_mode) fchmod(file->GetHandle(), old.st_mode & 07777);
  FStream = file;
}

TPendingFile::~TPendingFile() {
  if (FTemporary.empty()) return;
  try {
    FileSystem::DeleteFile(FTemporary);
  } catch (const EOSError&) {
    // It stays under a name that tells what it is.
  }
}

void TPendingFile::Complete() {
  FStream = nullptr;
  if (FTemporary.empty()) return;
  FileSystem::Rename(FTemporary, FPath);
  FTemporary.clear();
}

}  // namespace Orvane
