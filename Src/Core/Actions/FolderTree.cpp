#include "Core/Actions/FolderTree.h"

#include "Runtime/Path.h"

namespace Orvane {
namespace {

void StopIfAsked(const TPMAction& action) {
  if (action.IsStopSignalled() || action.IsTerminated()) Fail(u"Stopped.");
}

}  // namespace

std::vector<TFileEntry> FilesMatching(TextView folder, TextView mask) {
  if (!FileSystem::DirectoryExists(folder)) return {};
  auto files = FileSystem::List(folder, mask);
  std::erase_if(files, [](const TFileEntry& file) {
    return file.IsDirectory() || file.Attributes.Contains(TFileAttribute::faSystem) || !file.IsReachable;
  });
  return files;
}

void ForEachFileBelow(const TPMAction& action, const Text& folder, TextView mask,
                      const std::function<void(const Text& path, const TFileEntry& file)>& visit) {
  for (const TFileEntry& file : FilesMatching(folder, mask)) {
    StopIfAsked(action);
    visit(Path::Join(folder, file.Name), file);
  }
  for (const TFileName& item : FileSystem::ListNames(folder))
    if (item.IsDirectory && !item.IsLink && item.IsReachable)
      ForEachFileBelow(action, Path::Join(folder, item.Name), mask, visit);
}

int32_t EmptyFolder(TPMAction& action, const Text& folder, const TDeletionOptions& options) {
  int32_t count = 0;
  for (const TFileName& item : FileSystem::ListNames(folder)) {
    StopIfAsked(action);
    const Text path = Path::Join(folder, item.Name);
    if (!item.IsReachable) throw Exception(Concat({u"The name of a file can't be used : ", path}));
    if (item.IsDirectory && !item.IsLink) {
      count += EmptyFolder(action, path, options);
      if (options.PauseBeforeEachFolder > 0) action.Sleep(options.PauseBeforeEachFolder);
      if (options.LogsEach) action.LogInfo(u"Removing directory [", path, u"]");
      DeleteFolder(action, path);
      continue;
    }
    if (!item.IsLink) FileSystem::SetAttributes(path, {});
    FileSystem::DeleteFile(path);
    if (options.LogsEach) action.LogInfo(u"Deleted: ", path);
    count++;
  }
  return count;
}

void DeleteFolder(TPMAction& action, const Text& folder) {
  try {
    FileSystem::DeleteDirectory(folder);
  } catch (const EOSError& refusal) {
    action.LogWarning(refusal.Message(), u" : Retrying..");
    action.Sleep(1000);
    if (FileSystem::DirectoryExists(folder)) FileSystem::DeleteDirectory(folder);
  }
}

}  // namespace Orvane
