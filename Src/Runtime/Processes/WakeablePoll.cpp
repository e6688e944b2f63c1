#include "Runtime/Processes/WakeablePoll.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <chrono>
#include <climits>
#include <sys/eventfd.h>
#include <unistd.h>

namespace Orvane {
namespace {

int64_t SteadyMilliseconds() {
  auto now = std::chrono::steady_clock::now().time_since_epoch();
  return std::chrono::ceil<std::chrono::milliseconds>(now).count();
}

}  // namespace

WakeablePoll::WakeablePoll() : FHandle(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  if (FHandle < 0) RaiseLastOSError(u"Cannot wait for a program");
  if (MainQueue::IsMainThread()) FBell.emplace([this] { WakeUp(); });
}

WakeablePoll::~WakeablePoll() {
  FBell.reset();
  close(FHandle);
}

void WakeablePoll::WakeUp() { eventfd_write(FHandle, 1); }

void WakeablePoll::Wait(std::span<pollfd> polled, int64_t milliseconds) {
  if (FBell) MainQueue::Pump();
  if (poll(polled.data(), polled.size(), int(std::min<int64_t>(milliseconds, INT_MAX))) <= 0)
    for (pollfd& entry : polled) entry.revents = 0;
  eventfd_t calls;
  if (polled[0].revents) eventfd_read(FHandle, &calls);
}

Countdown::Countdown(int64_t milliseconds)
    : FEnd(milliseconds < 0 ? Forever : SteadyMilliseconds() + std::min(milliseconds, INT64_MAX / 2)) {}

int64_t Countdown::Left() const {
  return FEnd == Forever ? Forever : std::max<int64_t>(0, FEnd - SteadyMilliseconds());
}

}  // namespace Orvane
