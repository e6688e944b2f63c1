#include "Core/Process/TimeoutMonitor.h"

#include <thread>

namespace Orvane {

TTimeoutMonitorThread::TTimeoutMonitorThread(const Ref<IPMTimeoutTarget>& target) {
  // Not joined: the target may own this object, and the thread may be the last that holds the target.
  std::thread([target, ended = FEnded] {
    if (!ended->WaitFor(int64_t(target->GetTimeoutMinutes()) * 60'000)) target->OnTimeout();
  }).detach();
}

}  // namespace Orvane
