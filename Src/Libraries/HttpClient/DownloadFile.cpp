/*
 * Writes a download to a temporary file beside the target and renames it over the target in
 * Complete. Being in the same folder keeps both on one file system, which rename needs.
 */
#include "Libraries/HttpClient/DownloadFile.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/Path.h"

#include <sys/stat.h>

namespace Orvane {

TDownloadFile::TDownloadFile(const Text& path) : FPath(FileSystem::Canonical(path)) {
  FileSystem::CreateDirectories(Path::Folder(FPath));
  struct stat old{};
  if (FileSystem::FileExists(FPath)) {
    const auto present = Make<TFileStream>(FPath, FileMode::Write);  // refused now rather than after the download
    if (fstat(present->GetHandle(), &old) == 0 && !S_ISREG(old.st_mode)) {
      FStream = present;
      return;
    }
  }
  FTemporary = Concat({Path::Folder(FPath), u".download-", NewGUIDString()});
  const auto file = Make<TFileStream>(FTemporary, FileMode::CreateNew);
  // The mode is still 0 when there was no old file, and the new one then keeps its default
  // permissions.
  if (old.st_mode) fchmod(file->GetHandle(), old.st_mode & 07777);
  FStream = file;
}

TDownloadFile::~TDownloadFile() {
  if (FTemporary.empty()) return;
  try {
    FileSystem::DeleteFile(FTemporary);
  } catch (const EOSError&) {
    // It stays under a name that tells what it is.
  }
}

void TDownloadFile::Complete() {
  FStream = nullptr;
  if (FTemporary.empty()) return;
  FileSystem::Rename(FTemporary, FPath);
  // Cleared only after the rename, so that the destructor still deletes the temporary file when
  // Rename throws.
  FTemporary.clear();
}

}  // namespace Orvane
