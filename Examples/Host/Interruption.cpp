#include "Interruption.h"

#include "Core/ReturnCodes.h"
#include "Runtime/Process.h"

#include <atomic>
#include <csignal>
#include <thread>
#include <unistd.h>

namespace Orvane::Host {
namespace {

std::atomic<bool> HasInterruption = false;

}  // namespace

void HoldInterruptions() {
  sigset_t signals;
  sigemptyset(&signals);
  for (int signal : {SIGINT, SIGTERM}) sigaddset(&signals, signal);
  if (signal(SIGHUP, SIG_DFL) != SIG_IGN) sigaddset(&signals, SIGHUP);  // else "nohup" has started us
  // Threads that are started from now on inherit this, so that the signals come to the one below alone.
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  std::thread([signals] {
    int signal;
    sigwait(&signals, &signal);
    Interrupt();
    // Some send it to us, and then to our group: that is still the first time.
    const timespec moment{0, 300'000'000};
    while (sigtimedwait(&signals, nullptr, &moment) > 0) {
    }
    sigwait(&signals, &signal);
    TProcess::KillAll();
    _exit(int(TReturnCode::RunAborted));
  }).detach();
}

bool IsInterrupted() { return HasInterruption; }

void Interrupt() {
  HasInterruption = true;
  MainQueue::WakeUp();
}

}  // namespace Orvane::Host
