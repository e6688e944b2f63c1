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
  const Text project = Path::Join(KnownFolders::Temporary(), u"HostBenchmark.pmp8");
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
  target
  begin
    name = Called
    targetid = Called
    trootaction
    begin
      action.variable.set
      begin
        newvalue = called
        variablename = To
      end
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
  FileSystem::DeleteFile(Path::ChangeExtension(project, u".pml8"));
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

// What follows has two sizes: ten times the work should take no more than ten times as long.

Bytes Repeat(int64_t count, BytesView text) {
  Bytes all;
  while (count-- > 0) all += text;
  return all;
}

void RunAndPrintSteps(benchmark::State& state) {
  RunInTheHost(state, Bytes("action.forloop\nbegin\nfromvalue = 1\npmvariable = From\ntovalue = ")
                          .append(std::to_string(state.range(0)))
                          .append(R"(
        action.variable.set
        begin
          newvalue = "%From%x"
          variablename = To
        end
      end)"));
  state.SetItemsProcessed(state.iterations() * state.range(0) * 2);
}
BENCHMARK(RunAndPrintSteps)->Arg(Passes / 10)->Arg(Passes)->UseRealTime()->Unit(benchmark::kMillisecond);

void CallTargets(benchmark::State& state) {
  RunInTheHost(state, Repeat(state.range(0), "action.actionlist.run\nbegin\nactionlistid = Called\nend\n"));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CallTargets)->Arg(3000)->Arg(30'000)->UseRealTime()->Unit(benchmark::kMillisecond);

void LogLinesOfAProgram(benchmark::State& state) {
  const Bytes count = std::to_string(state.range(0));
  RunInTheHost(state, "trunprogramaction\nbegin\nprogramname = seq\nparams = " + count + "\nend");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(LogLinesOfAProgram)->Arg(100'000)->Arg(1'000'000)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunBranchesOfOneName(benchmark::State& state) {
  const Bytes branches = Repeat(state.range(0), "action.group\nbegin\nend\n");
  RunInTheHost(state, "action.group.parallel\nbegin\nlimitthreads = true\n" + branches + "end");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(RunBranchesOfOneName)->Arg(300)->Arg(3000)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
