#include "Runtime/OtherProcess.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Processes/ProcessFamily.h"

#include <cerrno>
#include <csignal>
#include <poll.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace Orvane {

TOtherProcess::TOtherProcess(pid_t id) : FHandle(int(syscall(SYS_pidfd_open, id, 0))) {
  if (!IsRunning() || ParentOf(id) != getpid()) return;
  FSessions = {id};
  FindFamily(FSessions);  // while parents are there to tell
}

TOtherProcess::~TOtherProcess() {
  if (FHandle >= 0) close(FHandle);
}

bool TOtherProcess::IsRunning() const {
  pollfd ended{FHandle, POLLIN, 0};
  if (FHandle >= 0 && poll(&ended, 1, 0) == 0) return true;
  return !FSessions.empty() && !FindFamily(FSessions).empty();
}

void TOtherProcess::AskToEnd() const {
  if (FSessions.empty()) return Send(SIGTERM);
  for (pid_t id : FindFamily(FSessions)) {
    kill(id, SIGTERM);
    kill(id, SIGCONT);  // a halted one can't comply
  }
}

void TOtherProcess::EndByForce() const {
  if (FSessions.empty()) Send(SIGKILL);
  else KillFamily(FSessions);
}

void TOtherProcess::Send(int signal) const {
  if (syscall(SYS_pidfd_send_signal, FHandle, signal, nullptr, 0) != 0 && errno != ESRCH) RaiseLastOSError();
}

}  // namespace Orvane
