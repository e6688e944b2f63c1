#include "PlugIns/FileAndMiscPackage/Files/FolderTree.h"

#include "Runtime/Path.h"

namespace Orvane::Files {
namespace {

void StopIfAsked(const TPMAction& action) {
  if (action.IsStopSignalled() || action.IsTerminated()) Fail(u"Stopped.");
}

void RemoveFolder(TPMAction& action, const Text& folder) {
  try {
    FileSystem::DeleteDirectory(folder);
  } catch (const EOSError& refusal) {
    action.LogWarning(refusal.Message(), u" : Retrying..");
    action.Sleep(1000);
    if (FileSystem::DirectoryExists(folder)) FileSystem::DeleteDirectory(folder);
  }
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

void EmptyFolder(TPMAction& action, const Text& folder, int64_t pauseBeforeEach) {
  for (const TFileName& item : FileSystem::ListNames(folder)) {
    StopIfAsked(action);
    const Text path = Path::Join(folder, item.Name);
    if (!item.IsReachable) throw Exception(Concat({u"The name of a file can't be used : ", path}));
    if (item.IsLink || !item.IsDirectory) {
      if (!item.IsLink) FileSystem::SetAttributes(path, {});
      FileSystem::DeleteFile(path);
      continue;
    }
    EmptyFolder(action, path, pauseBeforeEach);
    if (pauseBeforeEach > 0) action.Sleep(pauseBeforeEach);
    RemoveFolder(action, path);
  }
}

}  // namespace Orvane::Files
