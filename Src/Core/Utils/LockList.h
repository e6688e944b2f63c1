#pragma once

#include "Runtime/NameMap.h"

#include <condition_variable>
#include <mutex>
#include <thread>

namespace Orvane {

// Locks by name, for actions of parallel branches that must not run at the same time.
class TPMLockList {
public:
  // Waits as long as needed. The thread that has the lock may take it again, and gives it back as often.
  void Lock(TextView name);
  void Unlock(TextView name);  // does nothing for a lock that the thread hasn't got

private:
  struct Holder {
    std::thread::id Thread;
    int Count;
  };
  std::mutex FLock;  // guards the holders
  std::condition_variable FReleased;
  NameMap<Holder> FHolders;
};

TPMLockList& LockList();  // the one of the process

}  // namespace Orvane
