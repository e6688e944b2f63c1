#include "Runtime/FileMutex.h"

#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/NativePath.h"
#include "Runtime/Numbers.h"
#include "Runtime/Threads.h"

#include <cerrno>
#include <chrono>
#include <exception>
#include <fcntl.h>
#include <map>
#include <sys/file.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

namespace Orvane {
namespace {

using namespace std::chrono_literals;
using LockClock = std::chrono::steady_clock;

// The system's file locks know processes only; this table adds the threads of ours.
struct LockHolder {
  std::thread::id Thread;
  int Count;
  int Handle;
};
struct LockTable {
  std::mutex Lock;  // guards the holders
  std::condition_variable Released;
  std::map<Text, LockHolder, std::less<>> Holders;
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

// A lock file stays for good: deleting one would let two holders lock two files of one name. It is opened to read, so
// that every user can lock what another one made.
int OpenLockFile(TextView name) {
  Text folder = KnownFolders::Locks();
  FileSystem::CreateDirectories(folder);
  Bytes path = ToNativePath(Concat({folder, u"/orvane-", HexText(StableHash(name), 16), u".lock"}));
  int handle = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
  if (handle < 0 && errno == ENOENT) {
    handle = open(path.c_str(), O_RDONLY | O_CREAT | O_EXCL | O_CLOEXEC | O_NOFOLLOW, 0444);
    if (handle >= 0) fchmod(handle, 0444);  // whatever the user's mask says
    else if (errno == EEXIST) handle = open(path.c_str(), O_RDONLY | O_CLOEXEC | O_NOFOLLOW);
  }
  if (handle < 0) throw Exception(Concat({u"Cannot Create Mutex : ", SystemMessage(errno)}));
  return handle;
}

bool LockFile(int handle, LockClock::time_point deadline) {
  while (flock(handle, LOCK_EX | LOCK_NB) != 0) {
    if (errno != EWOULDBLOCK && errno != EINTR) RaiseLastOSError();
    if (LockClock::now() >= deadline) return false;
    std::this_thread::sleep_for(20ms);  // the system has no lock with a time-out
  }
  return true;
}

}  // namespace

bool TNamedMutex::TryAcquire(TextView name, int64_t milliseconds) {
  Release();
  LockTable& table = HeldLocks();
  auto deadline = LockClock::now() + std::chrono::milliseconds(milliseconds);
  std::unique_lock lock(table.Lock);
  auto held = table.Holders.find(name);
  if (held != table.Holders.end() && held->second.Thread == std::this_thread::get_id()) {
    held->second.Count++;
    FName = name;
    return true;
  }
  if (!table.Released.wait_until(lock, deadline, [&] { return !table.Holders.contains(name); })) return false;
  held = table.Holders.emplace(name, LockHolder{std::this_thread::get_id(), 1, -1}).first;
  lock.unlock();

  bool locked = false;
  std::exception_ptr failure;
  try {
    held->second.Handle = OpenLockFile(name);
    locked = LockFile(held->second.Handle, deadline);
  } catch (...) {
    failure = std::current_exception();
  }
  FName = name;
  if (!locked) Release();
  if (failure) std::rethrow_exception(failure);
  return locked;
}

void TNamedMutex::Release() {
  if (FName.empty()) return;
  LockTable& table = HeldLocks();
  std::lock_guard lock(table.Lock);
  auto held = table.Holders.find(FName);
  FName.clear();
  if (--held->second.Count > 0) return;
  if (held->second.Handle >= 0) close(held->second.Handle);
  table.Holders.erase(held);
  table.Released.notify_all();
}

bool TFileMutex::Acquire(TextView fileName) {
  if (FMutex.TryAcquire(FileSystem::Canonical(fileName), TimeOut)) return true;
  throw Exception(Concat({u"Timed out waiting ", IntToText(TimeOut), u"ms for lock on file ", fileName}));
}

}  // namespace Orvane
