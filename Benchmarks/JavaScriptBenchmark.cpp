/*
 * Times the script interpreter: a first call, repeated calls, calls with a reset after each, and
 * scripts that work for longer. A script is a text that defines a function, and Run gets this text
 * together with the name of the function. The host object is the way from a script back into C++;
 * it knows one name, Counter.
 */
#include "Core/Scripting/Interpreter.h"

#include <benchmark/benchmark.h>

using namespace Orvane;

namespace {

// One variable, as scripts of a project would ask for it.
struct OneVariable : IScriptObject {
  // There is one name and so one ID, 0, which is why Invoke and Put needn't look at theirs.
  int GetIDOfName(TextView name) override { return SameText(name, u"Counter") ? 0 : UnknownName; }
  Variant Invoke(int, std::span<const Variant>) override { return Value; }
  void Put(int, const Variant& value, std::span<const Variant>) override { Value = value; }
  Variant Value = 1;
};

const Text EmptyProcedure = u"function OnExecute() {\r\n\r\n};";
// The sum is 499,999,500,000, more than 32 bits can hold, so the additions can't all be done with
// 32-bit integers.
const Text Additions = u"function Add() { var s = 0; for (var i = 0; i < 1000000; i++) s += i; return s }";
// Builds a million characters. Copying the text at each step would move about 50 billion, so this
// shows whether appending is cheap.
const Text Appends = u"function Append() { var s = ''; for (var i = 0; i < 100000; i++) s += '0123456789'; return s }";
// Should take twice as long as Appends; four times as long would mean that each step copies the
// text.
const Text TwiceAsManyAppends = u"function Append() { var s = ''; for (var i = 0; i < 200000; i++) s += '0123456789';"
                                u" return s }";
// Each pass asks the host object for Counter, so this measures the way out of the script and back.
const Text Reads = u"function Read() { var s = 0; for (var i = 0; i < 100000; i++) s += Counter; return s }";
// Joining 500 empty items gives 499 times "x". The lines are thus about a thousand characters long
// and differ only in the number in their middle.
const Text SimilarLines = u"function Collect() { var lines = [], x = Array(500).join('x');"
                          u" for (var i = 0; i < 10000; i++) lines.push(x + i + x); return lines.length }";

void JavaScriptFirstCall(benchmark::State& state) {
  OneVariable names;
  // A new interpreter on each pass, so creating and destroying it counts too.
  for (auto _ : state) NewJavaScript(names)->Run(EmptyProcedure, u"OnExecute", {});
}
BENCHMARK(JavaScriptFirstCall)->Unit(benchmark::kMicrosecond);

void JavaScriptCall(benchmark::State& state) {
  OneVariable names;
  auto script = NewJavaScript(names);
  // The same interpreter gets the same text each time, so anything it keeps between calls shows as
  // a gain over the first call.
  for (auto _ : state) script->Run(EmptyProcedure, u"OnExecute", {});
}
BENCHMARK(JavaScriptCall)->Unit(benchmark::kMicrosecond);

void JavaScriptCallAndReset(benchmark::State& state) {
  OneVariable names;
  auto script = NewJavaScript(names);
  for (auto _ : state) {
    script->Run(EmptyProcedure, u"OnExecute", {});
    // Timed on purpose: compared with JavaScriptCall, this tells what a reset costs, together with
    // what the next call must set up again.
    script->Reset();
  }
}
BENCHMARK(JavaScriptCallAndReset)->Unit(benchmark::kMicrosecond);

void JavaScriptWork(benchmark::State& state, const Text& text, TextView procedure) {
  OneVariable names;
  auto script = NewJavaScript(names);
  for (auto _ : state) benchmark::DoNotOptimize(script->Run(text, procedure, {}));
}
BENCHMARK_CAPTURE(JavaScriptWork, MillionAdditions, Additions, u"Add")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(JavaScriptWork, HundredThousandAppends, Appends, u"Append")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(JavaScriptWork, TwiceAsManyAppends, TwiceAsManyAppends, u"Append")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(JavaScriptWork, HundredThousandReadsOfTheHost, Reads, u"Read")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(JavaScriptWork, TenThousandSimilarLines, SimilarLines, u"Collect")->Unit(benchmark::kMillisecond);

}  // namespace
