#include "Runtime/FileMutex.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Numbers.h"
#include "Runtime/Threads.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstddef>
#include <cstring>
#include <map>
#include <sys/socket.h>
#include <sys/un.h>
#include <thread>
#include <unistd.h>

namespace Orvane {
namespace {

using LockClock = std::chrono::steady_clock;

// The system's locks know processes only; this table adds the threads of ours.
struct LockHolder {
  std::thread::id Thread;
  int Count;
  int Socket;
};
struct LockTable {
  std::mutex Lock;  // guards the holders
  std::map<Text, LockHolder, std::less<>> Holders;
  Event Released{Event::Reset::Auto};
};
LockTable& HeldLocks() {
  static auto& table = *new LockTable;
  return table;
}

uint64_t StableHash(TextView name) {
  uint64_t hash = 14695981039346656037u;
  for (char byte : ToUtf8(name)) hash = (hash ^ (unsigned char)byte) * 1099511628211u;
  return hash;
}

// A lock between processes is a local socket whose name stands in no file system. The system gives a name to one
// socket at a time, whoever asks, and frees it when its process ends. So no folder need be writable, nothing is left
// behind, and nobody can put something else in its place.
std::optional<int> TakeSocket(TextView name) {
  const Bytes path = Bytes(1, '\0') + "orvane-lock-" + ToUtf8(HexText(StableHash(name), 16));
  sockaddr_un address{.sun_family = AF_UNIX};
  std::ranges::copy(path, address.sun_path);
  const int handle = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
  const auto length = socklen_t(offsetof(sockaddr_un, sun_path) + path.size());
  if (handle >= 0 && bind(handle, reinterpret_cast<sockaddr*>(&address), length) == 0) return handle;
  const int error = errno;
  if (handle >= 0) close(handle);
  if (error == EADDRINUSE) return std::nullopt;
  throw Exception(Concat({u"Cannot Create Mutex : ", SystemMessage(error)}));
}

bool TryToHold(const Text& name) {
  LockTable& table = HeldLocks();
  std::lock_guard lock(table.Lock);
  auto held = table.Holders.find(name);
  if (held != table.Holders.end()) {
    const bool isOurs = held->second.Thread == std::this_thread::get_id();
    held->second.Count += isOurs;
    return isOurs;
  }
  const std::optional<int> socket = TakeSocket(name);
  if (socket) table.Holders.emplace(name, LockHolder{std::this_thread::get_id(), 1, *socket});
  return socket.has_value();
}

}  // namespace

bool TNamedMutex::TryAcquire(const Text& name, int64_t milliseconds) {
  Release();
  const auto deadline = LockClock::now() + std::chrono::milliseconds(milliseconds);
  while (!TryToHold(name)) {
    if (LockClock::now() >= deadline) return false;
    constexpr int64_t pause = 20;  // other processes don't tell when they are done
    HeldLocks().Released.Wait(pause);
  }
  FName = name;
  return true;
}

void TNamedMutex::Release() {
  if (FName.empty()) return;
  LockTable& table = HeldLocks();
  {
    std::lock_guard lock(table.Lock);
    auto held = table.Holders.find(FName);
    FName.clear();
    if (--held->second.Count > 0) return;
    close(held->second.Socket);
    table.Holders.erase(held);
  }
  table.Released.Set();
}

bool TFileMutex::Acquire(TextView fileName) {
  if (FMutex.TryAcquire(FileSystem::Canonical(fileName), TimeOut)) return true;
  throw Exception(Concat({u"Timed out waiting ", IntToText(TimeOut), u"ms for lock on file ", fileName}));
}

}  // namespace Orvane
