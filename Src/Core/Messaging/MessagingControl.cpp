#include "Core/Messaging/MessagingControl.h"

#include "Runtime/Threads.h"

#include <atomic>
#include <chrono>
#include <thread>
#include <utility>

namespace Orvane {
namespace {

constexpr int HoldPostersAt = 100;
constexpr int ReleasePostersAt = 50;
constexpr std::chrono::minutes LongestHold(10);
constexpr int LooksBeforeSleep = 100;  // most waits are shorter than it takes to sleep and to be woken up

struct Pushback {
  std::mutex Lock;  // guards the flag
  std::condition_variable Released;
  bool PostersWait = false;
};
Pushback& ThePushback() {
  static auto& pushback = *new Pushback;  // outlives every thread
  return pushback;
}

std::atomic<int> queuedMessages = 0;
std::atomic<int> openMessages = 0;  // queued or in delivery
thread_local bool deliversMessages = false;

// Called whenever the count has passed one of the two marks. It looks at the count anew, because another
// thread may have passed the other mark meanwhile.
void UpdatePushback() {
  Pushback& pushback = ThePushback();
  std::unique_lock lock(pushback.Lock);
  int depth = queuedMessages;
  if (depth >= HoldPostersAt) pushback.PostersWait = true;
  if (depth > ReleasePostersAt) return;
  if (!std::exchange(pushback.PostersWait, false)) return;
  lock.unlock();  // or the posters would wake up only to wait for it
  pushback.Released.notify_all();
}

}  // namespace

int TMessagingControl::GetGlobalQueueDepth() { return openMessages; }

void TMessagingControl::ExemptThisThread() { deliversMessages = true; }

void TMessagingControl::PushbackIfNeeded() {
  if (queuedMessages < HoldPostersAt || deliversMessages || MainQueue::IsMainThread()) return;
  for (int looks = 0; looks < LooksBeforeSleep; looks++) {
    if (queuedMessages <= ReleasePostersAt) return;
    std::this_thread::yield();
  }
  Pushback& pushback = ThePushback();
  std::unique_lock lock(pushback.Lock);
  if (pushback.Released.wait_for(lock, LongestHold, [&] { return !pushback.PostersWait; })) return;
  pushback.PostersWait = false;  // nobody delivers: let the others go on as well
  pushback.Released.notify_all();
}

void TMessagingControl::IncrementGlobalQueueDepth(int count) {
  openMessages += count;
  int depth = queuedMessages += count;
  if (depth >= HoldPostersAt && depth - count < HoldPostersAt) UpdatePushback();
}

void TMessagingControl::DecrementGlobalQueueDepth(int count) {
  int depth = queuedMessages -= count;
  if (depth <= ReleasePostersAt && depth + count > ReleasePostersAt) UpdatePushback();
}

void TMessagingControl::MessagesDone(int count) { openMessages -= count; }

}  // namespace Orvane
