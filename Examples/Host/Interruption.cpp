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

bool IsIgnored(int signal) {
  struct sigaction present;
  return sigaction(signal, nullptr, &present) == 0 && present.sa_handler == SIG_IGN;
}

}  // namespace

void HoldInterruptions() {
  sigset_t signals;
  sigemptyset(&signals);
  for (int signal : {SIGINT, SIGTERM}) sigaddset(&signals, signal);
  if (!IsIgnored(SIGHUP)) sigaddset(&signals, SIGHUP);  // "nohup" has it ignored
  // Later threads inherit the mask, so that only the thread below gets the signals.
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);
  std::thread([signals] {
    int signal;
    sigwait(&signals, &signal);
    Interrupt();
    // Some programs send a signal to us, and then to our group: both count as the first one.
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
