#include "Runtime/FileMutex.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/LockSocket.h"
#include "Runtime/Numbers.h"
#include "Runtime/Threads.h"

#include <chrono>
#include <map>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace Orvane {
namespace {

using LockClock = std::chrono::steady_clock;

// The system's locks tell only processes apart; this table tells the threads of this process apart.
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

bool TryToHold(const Text& name) {
  LockTable& table = HeldLocks();
  std::lock_guard lock(table.Lock);
  auto held = table.Holders.find(name);
  if (held != table.Holders.end()) {
    const bool isOurs = held->second.Thread == std::this_thread::get_id();
    held->second.Count += isOurs;
    return isOurs;
  }
  const std::optional<int> socket = TakeLockSocket(name, SOCK_DGRAM);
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
