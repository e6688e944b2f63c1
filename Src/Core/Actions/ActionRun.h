#pragma once

#include "Core/Actions/ActionContext.h"
#include "Runtime/Threads.h"

#include <optional>

namespace Orvane {

// What an action has only while it runs. Whoever holds it may use it, even when the run has just ended.
struct TActionRun {
  explicit TActionRun(const Ref<IPMActionContext>& context) : Context(context) {}

  const Ref<IPMActionContext> Context;

  StopSignal Terminated;
  StopSignal Interrupted;  // terminated or stopped: pauses end with it
  Event PauseSkipped{Event::Reset::Manual};
  std::atomic<bool> IsPausing = false;

  // Held while a message is on its way, so that those of all threads come one after the other; it may lead to
  // further ones on the same thread. It guards what follows.
  Monitor Telling;
  std::vector<TStatusTag> Groups;  // the heaviest tag so far in each open message group
  std::optional<Text> Output;      // for the variable that collects it
  int MonitoringSuspended = 0;
  bool IsInStatusScript = false;
  Text StatusScriptError;          // the action has yet to fail with it

  // Those who can't wait for their turn leave their line to whoever is telling something.
  struct TLine {
    Text String;
    TStatusTag Tag;
  };
  std::mutex LeftLock;  // guards the lines
  std::vector<TLine> LeftLines;

  std::mutex CallbackLock;  // guards the callback, which is called without it
  std::function<void(bool)> CanTerminateChanged;
};

}  // namespace Orvane
