#pragma once

#include "Core/Actions/Action.h"
#include "Core/Process/Process.h"

namespace Orvane {

// Runs a program for an action, and returns as `Execute` does. When the action is terminated, the program ends
// with all that it has started.
int32_t RunForAction(TPMAction& action, TPMProcess& process, const TOutputReceiver& onOutputLine = nullptr);

}  // namespace Orvane
