#pragma once

#include "Core/Process/OutputBatches.h"
#include "Runtime/Process.h"

namespace Orvane {

// The pipes between us and a program. One thread of their own serves them all.
class TProgramPipes {
public:
  struct Streams {
    bool Input, Output, Error;
  };
  TProgramPipes(Streams streams, TOutputBatches output);
  ~TProgramPipes();

  void Connect(ProcessStart& start) const;  // the program's ends
  void Serve();                             // once it has started

  void Write(BytesView bytes);  // to its input; never waits

  // Once the program has ended: hands on the rest of its output, and raises what the receiver raised. What
  // the program left running may write on; nobody hears of it, but it doesn't die of it either.
  void Finish();

private:
  struct State;
  void End();

  std::shared_ptr<State> FState;  // shared with the thread
};

}  // namespace Orvane
