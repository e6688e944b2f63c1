#include "RunToTheEnd.h"

#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"

#include <cstdio>

namespace Orvane {
namespace {

void StartAnEmptyProgram(benchmark::State& state) { RunToTheEnd(state, {.Program = u"/bin/true"}); }
BENCHMARK(StartAnEmptyProgram)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunInTheHost(benchmark::State& state, BytesView actions) {
  const Text project = Path::Join(KnownFolders::Temporary(), u"StartupBenchmark.pmp8");
  FileSystem::Save(project, Bytes(R"(project
begin
  target
  begin
    name = Default
    trootaction
    begin
)").append(actions).append(R"(
    end
  end
  tvariablenamespace
  begin
    name = Project
    variable
    begin
      name = From
    end
    variable
    begin
      name = To
    end
  end
end
)"));
  RunToTheEnd(state, {.Program = FromUtf8(HOST_PROGRAM), .Arguments = {project}});
  FileSystem::DeleteFile(project);
}

// All that lies before the first action of a project, and the little behind it.
void StartAProject(benchmark::State& state) { RunInTheHost(state, "action.group\nbegin\nend"); }
BENCHMARK(StartAProject)->UseRealTime()->Unit(benchmark::kMillisecond);

// Two steps a pass: that of the loop and that of the action in it.
constexpr int Passes = 50'000;

// The least that steps can cost: what they tell is printed.
void PrintWhatStepsTell(benchmark::State& state) {
  FILE* nowhere = fopen("/dev/null", "w");
  for (auto _ : state)
    for (int pass = 1; pass <= Passes; pass++)
      fprintf(nowhere,
              "  > For Loop: For [ From ] = [ 1 ] To [ %d ]\n    S Looping with From set to %d\n"
              "    I Variable From set to %d\n  < Completed\n    > Set Variable: Set Variable To to [ %dx ]\n"
              "      I Variable To set to: %dx\n      S Success\n    < Completed\n",
              Passes, pass, pass, pass, pass);
  fclose(nowhere);
  state.SetItemsProcessed(state.iterations() * Passes * 2);
}
BENCHMARK(PrintWhatStepsTell)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunAndPrintSteps(benchmark::State& state) {
  RunInTheHost(state, R"(
      action.forloop
      begin
        tovalue = 49999
        pmvariable = From
        action.variable.set
        begin
          newvalue = "%From%x"
          variablename = To
        end
      end)");
  state.SetItemsProcessed(state.iterations() * Passes * 2);
}
BENCHMARK(RunAndPrintSteps)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
