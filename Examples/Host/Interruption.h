#pragma once

namespace Orvane::Host {

// From now on Ctrl+C and its like don't end the process. The first signal only wakes the main thread, which
// has to ask `IsInterrupted`. The second one kills all programs that run, and ends the process. Call this
// before other threads are started: they would take the signals.
void HoldInterruptions();
bool IsInterrupted();
void Interrupt();  // for another reason

}  // namespace Orvane::Host
