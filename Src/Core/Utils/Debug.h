#pragma once

#include "Runtime/Text.h"

#include <chrono>

namespace Orvane {

// Adds up the time that a section of code takes.
class TAccumilativeStopWatch {
public:
  virtual ~TAccumilativeStopWatch() = default;
  virtual int64_t GetAccumilativeElapsedMilliseconds() const {
    return std::chrono::duration_cast<std::chrono::milliseconds>(FElapsed).count();
  }
  virtual void Reset() { FElapsed = {}; }
  virtual void Start() { FStart = Clock::now(); }
  virtual void Stop() { FElapsed += Clock::now() - FStart; }

private:
  using Clock = std::chrono::steady_clock;
  Clock::time_point FStart;
  Clock::duration FElapsed{};
};

class TDummyTAccumilativeStopWatch : public TAccumilativeStopWatch {
public:
  int64_t GetAccumilativeElapsedMilliseconds() const override { return 0; }
  void Reset() override {}
  void Start() override {}
  void Stop() override {}
};

// Named stop watches for developers. They are switched off: whoever measures with them makes this hand out
// real ones.
class TOrvaneDebug {
public:
  TAccumilativeStopWatch& GetAccumilativeTimer(TextView /*name*/) { return FDummy; }
  Text AccumilativeResult() const { return {}; }  // what all have counted

private:
  TDummyTAccumilativeStopWatch FDummy;
};

inline TOrvaneDebug& OVDebug() {
  static TOrvaneDebug debug;
  return debug;
}

}  // namespace Orvane
