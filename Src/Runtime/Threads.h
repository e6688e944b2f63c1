#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <mutex>
#include <utility>
#include <vector>

namespace Orvane {

inline constexpr int64_t Forever = -1;  // for every time-out in milliseconds

// A re-entrant lock; std::lock_guard and its like take it.
class Monitor {
public:
  void lock() { FMutex.lock(); }
  void unlock() { FMutex.unlock(); }
  bool try_lock() { return FMutex.try_lock(); }

private:
  std::recursive_mutex FMutex;
};

// A flag that threads wait for. While the main thread waits here it runs what the others hand to it.
class Event {
public:
  enum class Reset { Auto, Manual };  // Auto: one waiter gets through, and the flag falls again
  explicit Event(Reset reset, bool set = false) : FReset(reset), FSet(set) {}

  void Set();
  void Clear();
  bool IsSet() const;
  bool Wait(int64_t milliseconds = Forever);  // false when the time is up

  // Calls a function whenever the event is set, as long as the echo lives: a thread can so wait for several
  // events. It is called on the thread that sets the event, and may only wake others up.
  class Echo {
  public:
    Echo(Event& from, std::function<void()> call);
    Echo(Event& from, Event& to) : Echo(from, [&to] { to.Set(); }) {}
    Echo(const Echo&) = delete;
    ~Echo();

  private:
    friend class Event;
    Event& FFrom;
    const std::function<void()> FCall;
  };

private:
  bool TakeLocked();
  bool WaitOnMainThread(int64_t milliseconds);

  const Reset FReset;
  mutable std::mutex FLock;  // guards the two flags and the echoes
  std::condition_variable FChanged;
  std::vector<Echo*> FEchoes;
  std::atomic<bool> FSet;
  bool FMainThreadWaits = false;
};

// Tells everyone who works on something that it is over. Waits that must end with it wait on it.
class StopSignal {
public:
  void Stop() { FStopped.Set(); }
  void Clear() { FStopped.Clear(); }
  bool IsStopped() const { return FStopped.IsSet(); }
  bool WaitFor(int64_t milliseconds) { return FStopped.Wait(milliseconds); }  // true when it was stopped
  // Waits for a manual event; false when it was stopped, or the time was up, before that was set.
  bool WaitUnlessStopped(Event& event, int64_t milliseconds = Forever);

  // Calls a function when the signal is given, as long as the echo lives; it may give another signal.
  class Echo {
  public:
    Echo(StopSignal& from, StopSignal& to) : FEcho(from.FStopped, to.FStopped) {}
    Echo(StopSignal& from, std::function<void()> call) : FEcho(from.FStopped, std::move(call)) {}

  private:
    Event::Echo FEcho;
  };

private:
  Event FStopped{Event::Reset::Manual};
};

// Work for the main thread: the thread that the process began on, until a host attaches another.
namespace MainQueue {
void AttachThisThread();
bool IsMainThread();
void Post(std::function<void()> work);        // nobody hears of its errors
void PostForLater(std::function<void()> work);  // wakes nobody; the next Pump runs it, within a millisecond
void RunAndWait(std::function<void()> work);  // at once on the main thread; passes errors on to the caller
void Pump(int64_t milliseconds = 0);          // runs what is there, after waiting at most so long for something
void WakeUp();                                // ends the wait of a Pump

// For a main thread that waits for something else: as long as the bell lives, it rings when there is
// something to pump.
class Bell {
public:
  explicit Bell(std::function<void()> ring);
  Bell(const Bell&) = delete;
  ~Bell();

private:
  const std::function<void()> FRing, *const FOuter;  // one may wait within the wait of another
};
}  // namespace MainQueue

}  // namespace Orvane
