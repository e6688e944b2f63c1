#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Excludes all other threads and processes of the machine, whoever runs them, that lock the same name. The thread
// that has a lock may take it again. When a holder dies, its lock is free. The main thread pumps while it waits.
class TNamedMutex {
public:
  TNamedMutex() = default;
  TNamedMutex(const TNamedMutex&) = delete;
  ~TNamedMutex() { Release(); }
  bool TryAcquire(const Text& name, int64_t milliseconds);  // false when the time is up
  void Release();

private:
  Text FName;
};

// The lock that goes with a file: held while a project, a side file or an options store is read or written.
class TFileMutex {
public:
  TFileMutex() = default;
  explicit TFileMutex(TextView fileName) { Acquire(fileName); }

  int64_t TimeOut = 40'000;  // milliseconds
  // Returns true or raises. Different ways to write one path lock one file.
  bool Acquire(TextView fileName);
  void Release() { FMutex.Release(); }

private:
  TNamedMutex FMutex;
};

}  // namespace Orvane
