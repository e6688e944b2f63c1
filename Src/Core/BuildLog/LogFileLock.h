#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Only one process at a time writes to a log: it locks a file ".pm8lck" beside it. Readers take no lock.
class TLogFileLock {
public:
  explicit TLogFileLock(const Text& logFile);  // raises when another one has it
  TLogFileLock(const TLogFileLock&) = delete;
  ~TLogFileLock();

private:
  Bytes FPath;
  int FHandle;
};

}  // namespace Orvane
