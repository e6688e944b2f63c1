#include "Runtime/PendingFile.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/ForeignFiles.h"
#include "Runtime/Path.h"
#include "Runtime/UnfinishedFile.h"

#include <cerrno>
#include <sys/stat.h>

namespace Orvane {

TPendingFile::TPendingFile(const Text& path) : FPath(FileSystem::Canonical(path)) {
  RefuseForeignLink(path);
  if (FileSystem::DirectoryExists(FPath)) throw EOSError(EISDIR, Concat({u"Cannot save file \"", path, u"\""}));
  FileSystem::CreateDirectories(Path::Folder(FPath));
  struct stat old;
  const bool exists = FileSystem::FileExists(FPath);
  if (exists) {
    const auto present = Make<TFileStream>(FPath, FileMode::Write);  // refused now rather than after the download
    if (fstat(present->GetHandle(), &old) != 0)
      RaiseLastOSError(Concat({u"Cannot save file \"", path, u"\""}));
    if (!S_ISREG(old.st_mode)) {
      FStream = present;
      return;
    }
  }
  FUnfinished = std::make_unique<TUnfinishedFile>(FPath, exists ? &old : nullptr, FileSystem::SaveFor::Everyone);
  FStream = Make<TFileStream>(FUnfinished->GetName(), FileMode::ReadWrite);
}

TPendingFile::~TPendingFile() = default;

Text TPendingFile::GetWorkPath() const { return FUnfinished ? FUnfinished->GetName() : FPath; }

void TPendingFile::Complete() {
  FStream = nullptr;
  if (FUnfinished) FUnfinished->MoveInPlace();
}

}  // namespace Orvane
