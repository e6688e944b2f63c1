#include "Runtime/WorkerThread.h"

#include <pthread.h>

namespace Orvane {

WorkerThread::WorkerThread(const char* name)
    : FThread([this, name] {
        pthread_setname_np(pthread_self(), name);  // from outside, that would go through files
        Run();
      }) {}

WorkerThread::~WorkerThread() {
  {
    std::lock_guard lock(FLock);
    FIsClosing = true;
  }
  FWorkArrived.Set();
  FEnded.Wait();  // what is still being done may need the main thread, which serves it here
  FThread.join();
}

void WorkerThread::Post(std::function<void()> work) {
  {
    std::lock_guard lock(FLock);
    FWork.push_back(std::move(work));
  }
  FWorkArrived.Set();
}

void WorkerThread::Run() {
  std::unique_lock lock(FLock);
  while (!FWork.empty() || !FIsClosing) {
    if (FWork.empty()) {
      lock.unlock();
      FWorkArrived.Wait();
    } else {
      auto work = std::move(FWork.front());
      FWork.pop_front();
      lock.unlock();
      work();
      work = nullptr;  // what it held may end here, but not under the lock
    }
    lock.lock();
  }
  lock.unlock();
  FEnded.Set();
}

}  // namespace Orvane
