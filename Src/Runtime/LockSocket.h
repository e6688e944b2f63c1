#pragma once

#include "Runtime/Text.h"

#include <optional>

namespace Orvane {

// A lock between processes is a local socket whose name stands in no file system. The system gives a name to one
// socket at a time, whoever asks, and frees it when its process ends. So no folder need be writable, nothing is
// left behind, and nobody can put something else in its place.

// A socket with the name, or nothing while another socket has the name. Each type of sockets has names of its
// own.
std::optional<int> TakeLockSocket(TextView name, int type);
// A connection to the socket with the name; nothing when there is no such socket, or it doesn't listen.
std::optional<int> ConnectToLockSocket(TextView name, int type);

}  // namespace Orvane
