/*
 * Compares the host program with "make" at starting many short programs side by side. MakeProject
 * writes a project with one parallel group that holds a loop for each branch, and RunMake writes a
 * makefile with one target for each branch. Both files lie in the temporary folder only while
 * their benchmark runs.
 */
#include "RunToTheEnd.h"

#include "Runtime/FileSystem.h"
#include "Runtime/KnownFolders.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

// Eight branches that each start a program many times should take little longer than one, and than "make"
// with the same work.
namespace Orvane {
namespace {

constexpr int ProgramsOfABranch = 1000;

Text MakeProject(int64_t branches) {
  Text text =
      u"project\nbegin\ntarget\nbegin\nname = Default\ntrootaction\nbegin\naction.group.parallel\nbegin\n";
  // The loop names no start value: an end of 999 gives 1,000 passes when counting from 0.
  for (; branches > 0; branches--)
    text += Concat({u"action.forloop\nbegin\ntovalue = ", IntToText(ProgramsOfABranch - 1),
                    u"\ntrunprogramaction\nbegin\nprogramname = /bin/true\nend\nend\n"});
  // The four ends close the group, the root action, the target and the project; each loop has
  // closed itself.
  return text + u"end\nend\nend\nend\n";
}

void RunBranches(benchmark::State& state) {
  const Text project = Path::Join(KnownFolders::Temporary(), u"BranchesBenchmark.pmp8");
  FileSystem::Save(project, ToUtf8(MakeProject(state.range(0))));
  RunToTheEnd(state, {.Program = FromUtf8(HOST_PROGRAM), .Arguments = {project}});
  FileSystem::DeleteFile(project);
}
// Real time, because the work happens in other processes, whose processor time isn't that of this
// one.
BENCHMARK(RunBranches)->Arg(1)->Arg(8)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

void RunMake(benchmark::State& state) {
  const Text makefile = Path::Join(KnownFolders::Temporary(), u"BranchesBenchmark.make");
  Text text, targets = u"all:";
  for (int64_t i = 0; i < state.range(0); i++) {
    const Text target = u" branch" + IntToText(i);
    targets += target;
    // The blank in front separates the names after "all:" and has to go where the rule starts: "
    // branch0" becomes "branch0:".
    text += target.substr(1) + u":\n";
    for (int j = 0; j < ProgramsOfABranch; j++) text += u"\t@/bin/true\n";
  }
  FileSystem::Save(makefile, ToUtf8(Concat({targets, u"\n", text})));
  RunToTheEnd(state, {.Program = u"make", .Arguments = {u"-j8", u"-f", makefile}});
  FileSystem::DeleteFile(makefile);
}
BENCHMARK(RunMake)->Arg(8)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Orvane
