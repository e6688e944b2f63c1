#include "Runtime/LockSocket.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cerrno>
#include <cstddef>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace Orvane {
namespace {

uint64_t StableHash(TextView name) {
  uint64_t hash = 14695981039346656037u;
  for (char byte : ToUtf8(name)) hash = (hash ^ (unsigned char)byte) * 1099511628211u;
  return hash;
}

// Makes a socket, and binds or connects it to the name. Nothing when that isn't possible now.
template <class Use> std::optional<int> OpenLockSocket(TextView name, int type, Use use, int expectedError) {
  const Bytes path = Bytes(1, '\0') + "orvane-lock-" + ToUtf8(HexText(StableHash(name), 16));
  sockaddr_un address{.sun_family = AF_UNIX};
  std::ranges::copy(path, address.sun_path);
  const int handle = socket(AF_UNIX, type | SOCK_CLOEXEC, 0);
  const auto length = socklen_t(offsetof(sockaddr_un, sun_path) + path.size());
  if (handle >= 0 && use(handle, reinterpret_cast<sockaddr*>(&address), length) == 0) return handle;
  const int error = errno;
  if (handle >= 0) close(handle);
  if (error == expectedError || error == EAGAIN) return std::nullopt;
  throw Exception(Concat({u"Cannot Create Mutex : ", SystemMessage(error)}));
}

}  // namespace

std::optional<int> TakeLockSocket(TextView name, int type) {
  return OpenLockSocket(name, type, bind, EADDRINUSE);
}

std::optional<int> ConnectToLockSocket(TextView name, int type) {
  return OpenLockSocket(name, type, connect, ECONNREFUSED);
}

}  // namespace Orvane
