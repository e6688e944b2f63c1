#pragma once

#include "Runtime/Object.h"
#include "Runtime/Threads.h"

#include <memory>

namespace Orvane {

class IPMTimeoutTarget {
public:
  virtual ~IPMTimeoutTarget() = default;
  virtual int32_t GetTimeoutMinutes() = 0;
  virtual void OnTimeout() = 0;  // on a thread of its own
};

// Tells its target when the time is up, unless it is ended before.
class TTimeoutMonitorThread {
public:
  explicit TTimeoutMonitorThread(const Ref<IPMTimeoutTarget>& target);
  TTimeoutMonitorThread(const TTimeoutMonitorThread&) = delete;
  ~TTimeoutMonitorThread() { DoTerminate(); }
  void DoTerminate() { FEnded->Stop(); }

private:
  std::shared_ptr<StopSignal> FEnded = std::make_shared<StopSignal>();
};

}  // namespace Orvane
