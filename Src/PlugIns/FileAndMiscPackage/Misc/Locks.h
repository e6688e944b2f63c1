#pragma once

#include "Runtime/Text.h"

#include <memory>
#include <optional>

// Locks that exclude everyone else who takes the same lock, in any process. A lock is free again when its
// object ends.
namespace Orvane::Files {

// A file that nobody else has locked. File systems on a network tell it to other machines, too.
class TLockFile {
public:
  struct TOptions {
    bool Creates = true;  // when it is missing; else that raises EOSError
    bool DeletesAtEnd = false;
  };
  // Null while somebody else has it.
  static std::shared_ptr<TLockFile> TryLock(const Text& path, TOptions options);

  TLockFile(int handle, Text pathToDelete) : FHandle(handle), FPathToDelete(std::move(pathToDelete)) {}
  TLockFile(const TLockFile&) = delete;
  ~TLockFile();

private:
  const int FHandle;
  const Text FPathToDelete;
};

// A name of the machine that one process has at a time. Whoever waits for it learns how the last owner ended.
class TGlobalMutex {
public:
  explicit TGlobalMutex(Text name) : FName(std::move(name)) {}
  TGlobalMutex(const TGlobalMutex&) = delete;
  ~TGlobalMutex();

  bool TryAcquire();
  std::optional<int> GetOwnerProcess() const;  // of who had it at the last try
  bool WasAbandoned() const { return FWasAbandoned; }  // its last owner died, and may have left things half done

private:
  void WatchOwner();
  void Disconnect();

  const Text FName;
  int FSocket = -1;  // that has the name
  int FOwner = -1;   // a connection to who has it
  bool FWasAbandoned = false;
};

}  // namespace Orvane::Files
