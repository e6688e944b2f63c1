#include "Core/Utils/Files/ToolFile.h"

#include "Runtime/FileSystem.h"

namespace Orvane {

void SaveToolFile(const Text& path, BytesView content, bool holdsSecrets) {
  if (!holdsSecrets) return FileSystem::SaveQuickly(path, content);
  if (FileSystem::FileExists(path)) FileSystem::DeleteFile(path);
  FileSystem::Save(path, content, FileSystem::SaveFor::Owner);
}

}  // namespace Orvane
