#include "Core/Actions/FileTurn.h"

#include "Core/Actions/Action.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// The name isn't that of the file's own lock, which is held while the file is written.
TFileTurn::TFileTurn(TPMAction& action, const TExpanded& file) {
  const Text name = u"Turn: " + FileSystem::Canonical(file.Value);
  if (FMutex.TryAcquire(name, 0)) return;
  action.LogInfo(u"Waiting for another action that uses ", file);
  constexpr int64_t pause = 200;
  while (!FMutex.TryAcquire(name, pause)) action.FailIfStopped();
}

}  // namespace Orvane
