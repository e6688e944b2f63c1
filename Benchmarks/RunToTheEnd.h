#pragma once

#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/Process.h"

#include <benchmark/benchmark.h>

namespace Orvane {

// Measures a program, whose output nobody reads.
inline void RunToTheEnd(benchmark::State& state, ProcessStart start) {
  const auto nowhere = Make<TFileStream>(u"/dev/null", FileMode::Write);
  start.Output = nowhere->GetHandle();
  for (auto _ : state) {
    const TProcess process(start);
    process.Wait();
    if (process.GetExitCode() != 0) throw Exception(start.Program + u" has failed");
  }
}

}  // namespace Orvane
