/*
 * Times the writing and reading of an INI file key by key. Each write is a change of the file by
 * itself and each read makes a new TIniFile, so no key profits from the work done for the one
 * before.
 */
#include "Runtime/FileSystem.h"
#include "Runtime/IniDocument.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"

#include <benchmark/benchmark.h>

#include <unistd.h>

namespace Orvane {
namespace {

Text TemporaryIniFile() {
  return Concat({KnownFolders::Temporary(), u"/keys-", IntToText(getpid()), u".ini"});
}

// One key at a time, as loops in projects do.
void WriteKeysToIniFile(benchmark::State& state) {
  const Text file = TemporaryIniFile();
  for (auto _ : state) {
    for (int64_t i = 0; i < state.range(0); i++)
      ChangeIniFile(file, [&](IniDocument& ini) { ini.WriteString(u"Keys", u"Key" + IntToText(i), u"a value"); });
    // Each pass has to start without the file; otherwise later ones would replace keys instead of
    // adding them.
    FileSystem::DeleteFile(file);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
// If each key costs a pass over the whole file, four times the keys take up to sixteen times as
// long.
BENCHMARK(WriteKeysToIniFile)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond)->UseRealTime();

void ReadKeysOfIniFile(benchmark::State& state) {
  const Text file = TemporaryIniFile();
  // Here all keys go into a single change, as filling the file isn't measured.
  ChangeIniFile(file, [&](IniDocument& ini) {
    for (int64_t i = 0; i < state.range(0); i++) ini.WriteString(u"Keys", u"Key" + IntToText(i), u"a value");
  });
  for (auto _ : state)
    for (int64_t i = 0; i < state.range(0); i++)
      benchmark::DoNotOptimize(TIniFile(file)->ReadString(u"Keys", u"Key" + IntToText(i)));
  FileSystem::DeleteFile(file);
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(ReadKeysOfIniFile)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
