#include "RunToTheEnd.h"

#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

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
