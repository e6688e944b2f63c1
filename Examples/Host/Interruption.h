#pragma once

namespace Orvane::Host {

// From now on Ctrl+C and its like don't end the process: the first time they only wake the main thread, which
// has to look here. The second time all programs that run are killed, and the process ends. To be called before
// other threads are started: those would take the signals.
void HoldInterruptions();
bool IsInterrupted();
void Interrupt();  // for another reason

}  // namespace Orvane::Host
