#pragma once

#include "Runtime/Threads.h"

#include <deque>
#include <thread>

namespace Orvane {

// A thread for work that must not hold up those who ask for it. It does one thing after the other, as they
// were posted.
class WorkerThread {
public:
  explicit WorkerThread(const char* name);  // a literal of up to 15 letters, for debuggers
  WorkerThread(const WorkerThread&) = delete;
  ~WorkerThread();  // once all that was posted is done

  void Post(std::function<void()> work);  // which must not throw

private:
  void Run();

  std::mutex FLock;  // guards the two below
  std::deque<std::function<void()>> FWork;
  bool FIsClosing = false;
  Event FWorkArrived{Event::Reset::Auto};
  Event FEnded{Event::Reset::Manual};
  std::thread FThread;
};

}  // namespace Orvane
