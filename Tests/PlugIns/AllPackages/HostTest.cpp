#include "Core/OutlinedProject.h"
#include "Runtime/Process.h"

using namespace Orvane;

class HostProcesses : public TOutlineTest {};

// A designer keeps them beside the project. On a build server, nobody could let the run go on.
TEST_F(HostProcesses, PassesOverBreakpoints) {
  const TemporaryFolder folder;
  const Text project = folder.File(u"A.pmp8", ToUtf8(TOutline::ToProjectText(u"action.group ID={1}")));
  folder.File(u"A.pmpbrk", "<project><breakpoints><breakpoint><actionid>{1}</actionid><enabled>-1</enabled>"
                           "<language>JavaScript</language></breakpoint></breakpoints></project>");
  TProcess host({.Program = FromUtf8(HOST_PROGRAM), .Arguments = {project}});
  const bool hasEnded = host.Wait(60'000);
  host.Terminate();
  EXPECT_TRUE(hasEnded);
  EXPECT_EQ(host.GetExitCode(), 0);
}
