#include "Runtime/Threads.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <deque>
#include <exception>
#include <iterator>
#include <thread>
#include <utility>

namespace Orvane {
namespace {

using Clock = std::chrono::steady_clock;

// A century stands for "for ever" and all that is longer: the end of time overflows in the library's own sums.
Clock::time_point Deadline(int64_t milliseconds) {
  constexpr int64_t century = int64_t(100) * 366 * 86400 * 1000;
  return Clock::now() +
         std::chrono::milliseconds(milliseconds < 0 ? century : std::min(milliseconds, century));
}

int64_t Remaining(Clock::time_point deadline) {
  auto rest = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
  return rest > 0 ? rest : 0;
}

struct MainThreadState {
  std::atomic<std::thread::id> Thread{std::this_thread::get_id()};
  std::mutex Lock;  // guards what follows
  std::condition_variable Changed;
  std::deque<std::function<void()>> Work, ForLater;
  bool WokenUp = false;
  const std::function<void()>* Bell = nullptr;

  void Tell(std::unique_lock<std::mutex> lock) {
    if (Bell) (*Bell)();
    lock.unlock();  // or the main thread would wake up only to wait for it
    Changed.notify_one();
  }
};

MainThreadState& MainThread() {
  static auto* state = new MainThreadState;  // outlives every thread
  return *state;
}

[[maybe_unused]] const MainThreadState& madeOnTheFirstThread = MainThread();

}  // namespace

void Event::Set() {
  bool wakeMainThread;
  {
    std::lock_guard lock(FLock);
    FSet = true;
    wakeMainThread = FMainThreadWaits;
    // Under the lock: a waiter that goes on may destroy this event at once.
    FReset == Reset::Manual ? FChanged.notify_all() : FChanged.notify_one();
    for (Echo* echo : FEchoes) echo->FCall();
  }
  if (wakeMainThread) MainQueue::WakeUp();
}

void Event::Clear() {
  std::lock_guard lock(FLock);
  FSet = false;
}

bool Event::IsSet() const {
  if (!FSet) return false;
  std::lock_guard lock(FLock);  // nobody destroys the event in the middle of Set
  return FSet;
}

bool Event::TakeLocked() {
  bool taken = FSet;
  if (FReset == Reset::Auto) FSet = false;
  return taken;
}

bool Event::Wait(int64_t milliseconds) {
  if (MainQueue::IsMainThread()) return WaitOnMainThread(milliseconds);
  std::unique_lock lock(FLock);
  FChanged.wait_until(lock, Deadline(milliseconds), [this] { return FSet.load(); });
  return TakeLocked();
}

bool Event::WaitOnMainThread(int64_t milliseconds) {
  for (auto deadline = Deadline(milliseconds);;) {
    {
      std::lock_guard lock(FLock);
      bool taken = TakeLocked();
      FMainThreadWaits = !taken && Remaining(deadline) > 0;
      if (!FMainThreadWaits) return taken;
    }
    MainQueue::Pump(Remaining(deadline));
  }
}

Event::Echo::Echo(Event& from, std::function<void()> call) : FFrom(from), FCall(std::move(call)) {
  std::lock_guard lock(from.FLock);
  from.FEchoes.push_back(this);
  if (from.FSet) FCall();
}

Event::Echo::~Echo() {
  std::lock_guard lock(FFrom.FLock);
  std::erase(FFrom.FEchoes, this);
}

bool StopSignal::WaitUnlessStopped(Event& event, int64_t milliseconds) {
  Event either(Event::Reset::Manual);
  Event::Echo done(event, either), stopped(FStopped, either);
  either.Wait(milliseconds);
  return event.IsSet();
}

void MainQueue::AttachThisThread() { MainThread().Thread = std::this_thread::get_id(); }

bool MainQueue::IsMainThread() { return MainThread().Thread.load() == std::this_thread::get_id(); }

void MainQueue::Post(std::function<void()> work) {
  MainThreadState& main = MainThread();
  std::unique_lock lock(main.Lock);
  main.Work.push_back(std::move(work));
  main.Tell(std::move(lock));
}

void MainQueue::PostForLater(std::function<void()> work) {
  MainThreadState& main = MainThread();
  std::lock_guard lock(main.Lock);
  main.ForLater.push_back(std::move(work));
  if (main.Bell) (*main.Bell)();  // a main thread that waits elsewhere doesn't look by itself
}

void MainQueue::WakeUp() {
  MainThreadState& main = MainThread();
  std::unique_lock lock(main.Lock);
  main.WokenUp = true;
  main.Tell(std::move(lock));
}

MainQueue::Bell::Bell(std::function<void()> ring) : FRing(std::move(ring)), FOuter(MainThread().Bell) {
  std::lock_guard lock(MainThread().Lock);
  MainThread().Bell = &FRing;
  if (!MainThread().ForLater.empty()) FRing();
}

MainQueue::Bell::~Bell() {
  std::lock_guard lock(MainThread().Lock);
  MainThread().Bell = FOuter;
}

void MainQueue::RunAndWait(std::function<void()> work) {
  if (IsMainThread()) return work();
  Event done(Event::Reset::Manual);
  std::exception_ptr error;
  Post([&] {
    try {
      work();
    } catch (...) {
      error = std::current_exception();
    }
    done.Set();
  });
  done.Wait();
  if (error) std::rethrow_exception(error);
}

void MainQueue::Pump(int64_t milliseconds) {
  MainThreadState& main = MainThread();
  std::unique_lock lock(main.Lock);
  if (!main.ForLater.empty() && milliseconds != 0) milliseconds = 1;
  auto hasWork = [&] { return main.WokenUp || !main.Work.empty(); };
  if (milliseconds != 0) main.Changed.wait_until(lock, Deadline(milliseconds), hasWork);
  std::ranges::move(std::exchange(main.ForLater, {}), std::back_inserter(main.Work));
  main.WokenUp = false;
  for (size_t count = main.Work.size(); count > 0 && !main.Work.empty(); count--) {
    auto work = std::move(main.Work.front());
    main.Work.pop_front();
    lock.unlock();
    try {
      work();
    } catch (const std::exception&) {
      // The error isn't the waiter's: it would end his wait while others still use what he waits with.
    }
    work = nullptr;  // without the lock: objects that end with the work may post, too
    lock.lock();
  }
}

}  // namespace Orvane
