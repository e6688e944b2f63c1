#pragma once

#include "Runtime/Environment.h"
#include "Runtime/Threads.h"

#include <memory>

namespace Orvane {

// What to start, and how.
struct ProcessStart {
  static constexpr int None = -1;

  Text Program;  // a path, or a name that is looked for in our PATH
  std::vector<Text> Arguments;
  Text Folder;  // where it runs, and where a relative path of the program begins; empty: ours
  Environment::Entries Variables = Environment::List();
  // Open descriptors; they stay the caller's. Without them it has nothing to read, and writes where we do.
  int Input = None, Output = None, Error = None;
  int Niceness = 0;         // added to ours; without the right to be less nice it stays as it is
  uint64_t Processors = 0;  // a bit for each that it may run on; 0: those that we may
};

// A program that runs beside us, in a session of its own. It gets no other descriptors than the three, and no
// shell is between. It runs on when this object goes.
class TProcess {
public:
  explicit TProcess(const ProcessStart& start);  // raises EOSError

  int GetId() const;
  // Until the program itself has ended; what it left running may still hold its output open.
  bool Wait(int64_t milliseconds = Forever) const;                    // false when the time is up
  bool Wait(StopSignal& stop, int64_t milliseconds = Forever) const;  // false also when it was stopped

  // Once it has ended: its exit code, and the signal that ended it, or 0. The code is then 128 + the signal.
  int GetExitCode() const;
  int GetSignal() const;

  // Ends it with all that it started. It is asked first, and has `patience` milliseconds to comply; what runs
  // then, and all that it left behind, is ended by force. Only what has made itself a session of its own
  // escapes.
  void Terminate(int64_t patience = 2000) const;

private:
  struct State;
  std::shared_ptr<State> FState;  // shared with the thread that awaits the end
};

}  // namespace Orvane
