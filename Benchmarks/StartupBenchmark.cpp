#include "Runtime/Exceptions.h"
#include "Runtime/FileStream.h"
#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"
#include "Runtime/Process.h"

#include <benchmark/benchmark.h>

namespace Orvane {
namespace {

void RunToTheEnd(benchmark::State& state, ProcessStart start) {
  const auto nowhere = Make<TFileStream>(u"/dev/null", FileMode::Write);
  start.Output = nowhere->GetHandle();
  for (auto _ : state) {
    const TProcess process(start);
    process.Wait();
    if (process.GetExitCode() != 0) throw Exception(start.Program + u" has failed");
  }
}

void StartAnEmptyProgram(benchmark::State& state) { RunToTheEnd(state, {.Program = u"/bin/true"}); }
BENCHMARK(StartAnEmptyProgram)->UseRealTime()->Unit(benchmark::kMillisecond);

// All that lies before the first action of a project, and the little behind it.
void StartAProject(benchmark::State& state) {
  const Text project = Path::Join(KnownFolders::Temporary(), u"StartupBenchmark.pmp8");
  FileSystem::Save(project, R"(project
begin
  target
  begin
    name = Default
    trootaction
    begin
      action.group
      begin
      end
    end
  end
end
)");
  RunToTheEnd(state, {.Program = FromUtf8(HOST_PROGRAM), .Arguments = {project}});
  FileSystem::DeleteFile(project);
}
BENCHMARK(StartAProject)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
