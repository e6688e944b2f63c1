#pragma once

#include <set>
#include <sys/types.h>

namespace Orvane {

// A program that somebody has started, by its number. The system may give the number out again; this object always
// means the same program. One that this process has started is ended with all that it has started itself.
class TOtherProcess {
public:
  explicit TOtherProcess(pid_t id);
  TOtherProcess(const TOtherProcess&) = delete;
  ~TOtherProcess();

  bool IsRunning() const;    // or something that it has started, when that is ended with it
  void AskToEnd() const;     // raises EOSError without the right to do so
  void EndByForce() const;

private:
  void Send(int signal) const;

  const int FHandle;
  mutable std::set<pid_t> FSessions;  // of all that belongs to it; empty: others have started it
};

}  // namespace Orvane
