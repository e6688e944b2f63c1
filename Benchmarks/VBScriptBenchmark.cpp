#include "Core/Scripting/Interpreter.h"

#include <benchmark/benchmark.h>

namespace Orvane {
namespace {

// A host without any names.
struct NoNames : IScriptObject {
  int GetIDOfName(TextView) override { return UnknownName; }
  Variant Invoke(int, std::span<const Variant>) override { return {}; }
  void Put(int, const Variant&, std::span<const Variant>) override {}
};

void RunVBScript(benchmark::State& state, TextView text) {
  NoNames names;
  auto script = NewVBScript(names);
  for (auto _ : state) {
    benchmark::DoNotOptimize(script->Run(text, u"Main", {}));
    script->Reset();
  }
}

BENCHMARK_CAPTURE(RunVBScript, EmptyProcedure, u"Sub Main\r\nEnd Sub");
BENCHMARK_CAPTURE(RunVBScript, MillionAdditions,
                  u"Function Main\r\nFor i = 1 To 1000000\r\ns = s + i\r\nNext\r\nMain = s\r\nEnd Function")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(
    RunVBScript, MillionCharacters,
    u"Function Main\r\nFor i = 1 To 100000\r\ns = s & \"0123456789\"\r\nNext\r\nMain = Len(s)\r\nEnd Function")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(RunVBScript, Fibonacci25,
                  u"Function Main\r\nMain = F(25)\r\nEnd Function\r\nFunction F(n)\r\n"
                  u"If n < 2 Then F = n Else F = F(n - 1) + F(n - 2)\r\nEnd Function")
    ->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
