/*
 * Compares starting programs through TPMProcess with a bare posix_spawn and with "make", and times
 * how fast the output of a program arrives line by line. Each process is waited for before the
 * next one starts, so the results are times of single runs in a row.
 */
#include "Core/Process/Process.h"
#include "Runtime/CommandLine.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"

#include <benchmark/benchmark.h>

#include <spawn.h>
#include <sys/wait.h>

namespace Orvane {
namespace {

// The least that a program can cost.
void SpawnBare(benchmark::State& state) {
  // An array and not a literal, because the list of arguments takes pointers to writable
  // characters. The list must end with a null pointer.
  char program[] = "/bin/true";
  char* arguments[] = {program, nullptr};
  for (auto _ : state) {
    pid_t id;
    if (posix_spawn(&id, program, nullptr, nullptr, arguments, environ) != 0) RaiseLastOSError();
    // Also releases the finished child; without it a thousand zombies would pile up.
    waitpid(id, nullptr, 0);
  }
}
BENCHMARK(SpawnBare)->Iterations(1000)->UseRealTime();

void RunProgram(benchmark::State& state) {
  auto process = Make<TPMProcess>();
  process->SetExecutable(u"/bin/true");
  TStrings output;
  for (auto _ : state) process->Execute(output);
}
BENCHMARK(RunProgram)->Iterations(1000)->UseRealTime();

// The same thousand programs, run by "make".
void RunAThousandWithMake(benchmark::State& state) {
  Bytes recipe = "all:\n";
  // Each line of a recipe is a program of its own, and "@" keeps "make" from printing it.
  for (int i = 0; i < 1000; i++) recipe += "\t@/bin/true\n";
  const Text file = Path::Join(KnownFolders::Temporary(), u"ProcessBenchmark.mk");
  FileSystem::Save(file, recipe);
  auto process = Make<TPMProcess>();
  process->SetExecutable(u"make");
  process->SetParams(u"-f " + QuoteArgument(file));
  for (auto _ : state)
    if (process->Execute() != 0) throw Exception(u"make has failed");
  FileSystem::DeleteFile(file);
}
// One pass starts 1,000 programs, so its milliseconds read as microseconds for each program, to
// set beside RunProgram.
BENCHMARK(RunAThousandWithMake)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

void ReadAMillionLines(benchmark::State& state) {
  // Has to agree with the number given to "seq", as the rate of items is computed from it.
  constexpr int lines = 1'000'000;
  auto process = Make<TPMProcess>();
  process->SetExecutable(u"seq");
  process->SetParams(u"1000000");
  size_t units = 0;
  // Adding up the lengths makes use of each line without storing it.
  for (auto _ : state) process->Execute([&](const Text& line, bool) { units += line.size(); });
  benchmark::DoNotOptimize(units);
  state.SetItemsProcessed(state.iterations() * lines);
}
BENCHMARK(ReadAMillionLines)->UseRealTime();

}  // namespace
}  // namespace Orvane
