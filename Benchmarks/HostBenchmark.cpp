/*
 * Times whole runs of the host program with generated projects: loops, growing texts, macros,
 * calls of targets, output of programs and parallel branches. RunInTheHost puts the given actions
 * and variables into a fixed frame, saves it as a project and has the program run it, while Loop
 * and Repeat write the text for many steps. An empty program and the bare printing of messages
 * show how much of the time would be spent in any case.
 */
#include "RunToTheEnd.h"

#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Path.h"

#include <cstdio>

namespace Orvane {
namespace {

// The time of this one is contained in every other run of a program here, so it can be subtracted.
void StartAnEmptyProgram(benchmark::State& state) { RunToTheEnd(state, {.Program = u"/bin/true"}); }
BENCHMARK(StartAnEmptyProgram)->UseRealTime()->Unit(benchmark::kMillisecond);

// The actions go into the root action of the first target, the variables into the namespace of the
// project. The frame holds what the benchmarks refer to: the target Called, and the variables From
// and To. Whoever renames one of them must change the texts below too.
void RunInTheHost(benchmark::State& state, BytesView actions, BytesView variables = {}) {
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
)").append(variables).append(R"(
  end
end
)"));
  RunToTheEnd(state, {.Program = FromUtf8(HOST_PROGRAM), .Arguments = {project}});
  FileSystem::DeleteFile(project);
  // All these benchmarks use the same project name, so a log left beside it would carry over to
  // the next one.
  FileSystem::DeleteFile(Path::ChangeExtension(project, u".pml8"));
}

// Measures all that happens before the first action of a project, and the little after it.
void StartAProject(benchmark::State& state) { RunInTheHost(state, "action.group\nbegin\nend"); }
BENCHMARK(StartAProject)->UseRealTime()->Unit(benchmark::kMillisecond);

// Two steps a pass: that of the loop and that of the action in it.
constexpr int Passes = 50'000;

// The least that steps can cost: printing their messages.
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
  // Counts steps, not passes, as RunAndPrintSteps does; that makes the two rates comparable.
  state.SetItemsProcessed(state.iterations() * Passes * 2);
}
BENCHMARK(PrintWhatStepsTell)->UseRealTime()->Unit(benchmark::kMillisecond);

// Each benchmark below runs with two sizes: ten times the work should take no more than ten times as long.

Bytes Repeat(int64_t count, BytesView text) {
  // Puts nothing between the copies, so a text must end with its own line break. A count of 0
  // gives an empty text.
  Bytes all;
  while (count-- > 0) all += text;
  return all;
}

// Counts From up from 1, so Loop(3, action) runs the action with From as 1, 2 and 3. The last
// "end" has no line break, because the frame of the project adds one.
Bytes Loop(int64_t passes, BytesView action) {
  return Bytes("action.forloop\nbegin\nfromvalue = 1\npmvariable = From\ntovalue = ")
      .append(std::to_string(passes)).append("\n").append(action).append("\nend");
}

// The new value depends on From, so To changes on each pass: 1x, 2x, 3x.
constexpr BytesView SetVariable =
    "action.variable.set\nbegin\nnewvalue = \"%From%x\"\nvariablename = To\nend";

void RunAndPrintSteps(benchmark::State& state) {
  RunInTheHost(state, Loop(state.range(0), SetVariable));
  state.SetItemsProcessed(state.iterations() * state.range(0) * 2);
}
BENCHMARK(RunAndPrintSteps)->Arg(Passes / 10)->Arg(Passes)->UseRealTime()->Unit(benchmark::kMillisecond);

// A text that grows by a line each time.
void AppendToAVariable(benchmark::State& state) {
  // If each append copied the whole text so far, ten times the passes would take up to a hundred
  // times as long.
  RunInTheHost(state, Loop(state.range(0), R"(
        action.variable.append
        begin
          newvalue = "[ 42%%] Building CXX object Engine.dir/Render%From%.cpp.o"
          separator = sepcrlf
          variablename = To
        end)"));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(AppendToAVariable)->Arg(3000)->Arg(30'000)->UseRealTime()->Unit(benchmark::kMillisecond);

// As many steps as macros. Nobody asks for the value of a macro.
void RunStepsBesideMacros(benchmark::State& state) {
  // Each macro refers to From, which the loop changes on each pass. Work for every macro at every
  // step would show: 10,000 of each make 100 million.
  Bytes macros;
  for (int64_t i = 0; i < state.range(0); i++)
    macros.append("variable\nbegin\ndefaultvalue = \"%From%\"\nismacro = true\nname = Macro")
        .append(std::to_string(i)).append("\nend\n");
  // Half as many passes as macros, since a pass is two steps: 1,000 macros go with 500 passes.
  RunInTheHost(state, Loop(state.range(0) / 2, SetVariable), macros);
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(RunStepsBesideMacros)->Arg(1000)->Arg(10'000)->UseRealTime()->Unit(benchmark::kMillisecond);

void CallTargets(benchmark::State& state) {
  // Separate actions instead of a loop, so the project grows with the number and the time includes
  // reading it.
  RunInTheHost(state, Repeat(state.range(0), "action.actionlist.run\nbegin\nactionlistid = Called\nend\n"));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(CallTargets)->Arg(3000)->Arg(30'000)->UseRealTime()->Unit(benchmark::kMillisecond);

void LogLinesOfAProgram(benchmark::State& state) {
  // "seq" prints one line for each number up to this, so it is the number of lines as well.
  const Bytes count = std::to_string(state.range(0));
  RunInTheHost(state, "trunprogramaction\nbegin\nprogramname = seq\nparams = " + count + "\nend");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(LogLinesOfAProgram)->Arg(100'000)->Arg(1'000'000)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunCommands(benchmark::State& state) {
  RunInTheHost(state, Loop(state.range(0), "trundoscmdaction\nbegin\ncommand = \"echo %From%\"\nend"));
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(RunCommands)->Arg(100)->Arg(1000)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunBranchesOfOneName(benchmark::State& state) {
  // The groups are empty and all alike, so what remains is the cost of starting and ending
  // branches.
  const Bytes branches = Repeat(state.range(0), "action.group\nbegin\nend\n");
  RunInTheHost(state, "action.group.parallel\nbegin\nlimitthreads = true\n" + branches + "end");
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(RunBranchesOfOneName)->Arg(300)->Arg(3000)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
