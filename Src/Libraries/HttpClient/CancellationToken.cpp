/*
 * Signals cancellation through a Linux eventfd, so that a waiter can poll a token together with
 * sockets, and makes tokens of a class that can be replaced. Cancel sets a flag and makes the
 * descriptor readable; waiting never drains it, so several waiters can wake, and it stays readable
 * until Reset.
 */
#include "Libraries/HttpClient/CancellationToken.h"

#include "Runtime/Exceptions.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <climits>
#include <poll.h>
#include <sys/eventfd.h>
#include <unistd.h>

namespace Orvane {

// Non-blocking, so that Reset returns at once when the count is 0 because nothing was cancelled.
TCancellationToken::TCancellationToken() : FEvent(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {
  if (FEvent < 0) RaiseLastOSError(u"Cannot create a cancellation token");
}

TCancellationToken::~TCancellationToken() {
  eventfd_write(FEvent, 1);  // wakes those who still wait on the handle
  close(FEvent);
}

TWaitResult TCancellationToken::WaitFor(int64_t milliseconds) const {
  using namespace std::chrono;
  const auto start = steady_clock::now();
  while (true) {
    const int64_t passed = duration_cast<std::chrono::milliseconds>(steady_clock::now() - start).count();
    // poll takes an int, so a longer wait is cut to INT_MAX, about 24.8 days, and the loop goes
    // round again. The rest is worked out anew each time, so an interrupting signal doesn't
    // lengthen the wait.
    const int64_t left = milliseconds == Forever ? -1 : std::clamp<int64_t>(milliseconds - passed, 0, INT_MAX);
    pollfd polled{FEvent, POLLIN, 0};
    const int ready = poll(&polled, 1, int(left));
    if (ready > 0) return TWaitResult::wrSignaled;
    if (ready == 0 && left < INT_MAX) return TWaitResult::wrTimeout;
    if (ready < 0 && errno != EINTR) return TWaitResult::wrError;
  }
}

void TCancellationToken::Cancel() {
  // The flag goes first, so whoever the descriptor wakes already finds IsCancelled true.
  FIsCancelled = true;
  eventfd_write(FEvent, 1);
}

void TCancellationToken::Reset() {
  eventfd_t count;
  eventfd_read(FEvent, &count);
  FIsCancelled = false;
}

namespace {

std::atomic<TCancellationTokenSourceFactory::TCancellationTokenClass> TokenClass{
    [] () -> Ref<TCancellationTokenBase> { return Make<TCancellationToken>(); }};

}  // namespace

void TCancellationTokenSourceFactory::RegisterTokenClass(TCancellationTokenClass make) { TokenClass = make; }

Ref<TCancellationTokenSource> TCancellationTokenSourceFactory::Create() {
  const Ref<TCancellationTokenBase> made = TokenClass.load()();
  if (!Supports<ICancellationToken>(made))
    throw Exception(u"Registered Token class does not implement required interface ICancellationToken");
  const auto token = Supports<ICancellationTokenManage>(made);
  if (!token)
    throw Exception(u"Registered Token class does not implement required interface ICancellationTokenManage");
  return Make<TCancellationTokenSource>(token);
}

}  // namespace Orvane
