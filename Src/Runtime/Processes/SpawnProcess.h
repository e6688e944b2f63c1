#pragma once

#include <sys/types.h>

namespace Orvane {

struct ProcessStart;

// Starts a program, and leaves it to the caller to await its end. Raises EOSError.
pid_t SpawnProcess(const ProcessStart& start);

}  // namespace Orvane
