#pragma once

#include "Runtime/Threads.h"

#include <optional>
#include <poll.h>
#include <span>

namespace Orvane {

// poll() for a thread that others may have to wake up. On the main thread it runs what they hand to it.
//
//   WakeablePoll poll;
//   StopSignal::Echo stopped(stop, [&] { poll.WakeUp(); });
//   pollfd polled[] = {poll.WokenUp(), {pipe, POLLIN}};
//   while (!stop.IsStopped() && !polled[1].revents) poll.Wait(polled);
class WakeablePoll {
public:
  WakeablePoll();
  WakeablePoll(const WakeablePoll&) = delete;
  ~WakeablePoll();

  pollfd WokenUp() const { return {FHandle, POLLIN, 0}; }  // the first entry of all that is polled
  void Wait(std::span<pollfd> polled, int64_t milliseconds = Forever);  // may return early, with nothing to do
  void WakeUp();                                                        // from any thread

private:
  const int FHandle;
  std::optional<MainQueue::Bell> FBell;
};

// The time that is left until a deadline, for waits that begin again.
class Countdown {
public:
  explicit Countdown(int64_t milliseconds);
  int64_t Left() const;  // Forever when there is no end, 0 when the time is up

private:
  const int64_t FEnd;
};

}  // namespace Orvane
