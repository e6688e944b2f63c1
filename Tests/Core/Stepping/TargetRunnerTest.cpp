/*
 * Checks the way a run takes through a target: blocks, retries, loops, stops, exits and scripts.
 * One test compares the complete log and the statuses left behind. The others are tables of cases
 * that share one test, each giving the text of a target and what its actions are expected to say.
 * An action that must not be reached says "never", so a wrong turn shows in the result.
 */
#include "SteppingSupport.h"

using namespace Orvane;
using testing::ElementsAre;

namespace {

using TargetRunnerThreads = TSteppingTest;

// A group ends ("<") before its children start, and "^" follows when they are done. The ignored
// failure of y still logs its error but no "failed", and the run goes on. A skipped action has a
// start and an end as well. Titles show variables already replaced.
TEST_F(TargetRunnerThreads, TellsAllThatHappensInOrder) {
  Define(u"Name", u"x");
  EXPECT_THAT(
      Run(u"group\n"
          u"  say %Name%\n"
          u"  fail y | ignore\n"
          u"say z | if=false\n"
          u"fail w\n"
          u"say never\n"),
      ElementsAre(u"build", u"title Unsaved Project", u"[Default",  //
                  u"> group", u"< group", u"> say x", u"D x", u"< say x", u"^ say x",  //
                  u"> fail y", u"E y", u"< fail y", u"^ fail y", u"^ group",  //
                  u"> say z", u"I Condition : false",  //
                  u"I Action Skipped because Condition evaluated to False", u"< say z", u"^ say z",  //
                  u"> fail w", u"E w", u"< fail w failed", u"^ fail w", u"]Default failed", u"build failed"));
  auto statuses = [&](int index) {
    return Project->GetActionLists()
        ->GetStartActionList()
        ->GetRootAction()
        ->GetChildAction(index)
        ->GetActionStatus();
  };
  // The ignored failure leaves the group completed. The action behind the failing one was not
  // reached and keeps the status it had before the run.
  EXPECT_EQ(statuses(0), TPMActionStatus::bsCompleted);
  EXPECT_EQ(statuses(1), TPMActionStatus::bsSkipped);
  EXPECT_EQ(statuses(2), TPMActionStatus::bsError);
  EXPECT_EQ(statuses(3), TPMActionStatus::bsReady);
}

// What the actions say says where the walk went; "!" is a failed run.
struct TWalkCase {
  const char* Name;
  TextView Actions, Said;
};
// Lets the test framework show the name of a failing case instead of its bytes.
void PrintTo(const TWalkCase& walk, std::ostream* out) { *out << walk.Name; }

class WalkThreads : public TSteppingTest, public testing::WithParamInterface<TWalkCase> {};

TEST_P(WalkThreads, GoWhereTheActionsLead) {
  // The variable that cases fill by "catch E" or "loop 2 E". It and the two targets below are
  // there for each case, whether used or not.
  Define(u"E");
  Target(u"Breaks", u"say in\nfail out");
  Target(u"Stops", u"try\n  stop True\nfinally\n  say tidy\nend\nsay never");
  EXPECT_EQ(Said(GetParam().Actions), GetParam().Said);
  // Runs the same actions without building them anew, so nothing left over from the first run,
  // such as a used retry or a loop half done, may change the second.
  EXPECT_EQ(Said(), GetParam().Said) << "the second time";
}

// E receives the action and its message, as in "fail a: a". An error in a catch or finally takes
// the place of the earlier one, so the outer catch sees "fail b: b". An action that is off does
// not part a try from its catch. A fatal error passes by catch and finally alike.
const TWalkCase BlockCases[] = {
    {"Passes", u"try\n  say a\ncatch\n  say never\nfinally\n  say f\nend\nsay z", u"a f z"},
    {"Caught", u"try\n  group\n    fail a\n  say never\ncatch E\n  say %E%\nend\nsay z", u"a fail a: a z"},
    {"NotCaught", u"try\n  fail a\nfinally\n  say f\nend\nsay never", u"a f !"},
    {"PartsFound", u"try\n  fail a\nsay never | off\ncatch\n  say c\nend", u"a c"},
    {"FailsInCatch",
     u"try\n  try\n    fail a\n  catch\n    fail b\n  finally\n    say f\n  end\n  say never\ncatch E\n  say "
     u"%E%\nend",
     u"a b f fail b: b"},
    {"FailsInFinally", u"try\n  try\n    fail a\n  finally\n    fail b\n  end\ncatch E\n  say %E%\nend",
     u"a b fail b: b"},
    {"CaughtAboveACall", u"try\n  call Breaks\n  say never\ncatch\n  say c\nend", u"in out c"},
    {"Fatal", u"try\n  fatal a\ncatch\n  say never\nfinally\n  say never\nend", u"a !"},
};
INSTANTIATE_TEST_SUITE_P(Blocks, WalkThreads, testing::ValuesIn(BlockCases));

// "retry=1" allows one pass more, so "a" is said twice with "again" between. The catch waits until
// the retries are used up and is not repeated itself. Inside a loop each pass has its full number
// of retries.
const TWalkCase RetryCases[] = {
    {"UsedUp", u"try | retry=1\n  fail a\ncatch\n  say c\nend", u"a again a c"},
    {"NotForTheCatch", u"try | retry=1\n  fail a\ncatch\n  fail c\nend", u"a again a c !"},
    {"Succeeds", u"try | retry=1\n  once a\nfinally\n  say f\nend\nsay z", u"a again f z"},
    {"EachPassAnew", u"loop 2\n  try | retry=1\n    fail a\n  catch\n    say c\n  end",
     u"a again a c a again a c"},
};
INSTANTIATE_TEST_SUITE_P(Retries, WalkThreads, testing::ValuesIn(RetryCases));

// The variable of a loop counts from 1. "exitloop" leaves only the nearest loop and runs each
// finally on its way out, here f and then g, but no catch. A loop broken off by an error starts
// from its beginning when it is reached again.
const TWalkCase LoopCases[] = {
    {"Nested", u"loop 2 E\n  say a%E%\n  loop 2\n    say b", u"a1 b b a2 b b"},
    {"Left", u"loop 2\n  loop 3\n    say a\n    exitloop\n    say never\n  say b\nsay z", u"a b a b z"},
    {"ExitSkipped", u"loop 2\n  say a\n  exitloop | if=false", u"a a"},
    {"LeftThroughBlocks",
     u"loop 3\n  try\n    try\n      exitloop\n    finally\n      say f\n    end\n    say never\n"
     u"  catch\n    say never\n  finally\n    say g\n  end\n  say never\nsay z",
     u"f g z"},
    {"BlockAroundTheLoop", u"try\n  loop 3\n    exitloop\n  say a\n  fail b\ncatch\n  say c\nend", u"a b c"},
    {"BrokenOff", u"loop 2\n  try\n    loop 2\n      fail a\n  catch\n    say c\n  end", u"a c a c"},
};
INSTANTIATE_TEST_SUITE_P(Loops, WalkThreads, testing::ValuesIn(LoopCases));

// Stop and exit end the run without failing it, and pass through each finally but no catch. A
// failure in such a finally still makes the run fail. A stop in a called target ends the caller
// too, after both have tidied up: "tidy f".
const TWalkCase EndCases[] = {
    {"Stop", u"try\n  stop True\ncatch\n  say never\nfinally\n  say f\nend\nsay never", u"f"},
    {"StopFailing", u"stop False\nsay never", u"stopped !"},
    {"StopSkipped", u"stop True | if=false\nsay z", u"z"},
    {"StopThenFailure", u"try\n  stop True\nfinally\n  fail f\nend", u"f !"},
    {"StopCalled", u"try\n  call Stops\n  say never\nfinally\n  say f\nend\nsay never", u"tidy f"},
    {"StopInABranch", u"async True\nsay never", u""},
    {"Exit",
     u"try\n  try\n    exit\n  finally\n    say f\n  end\n  say never\nfinally\n  say g\nend\nsay never",
     u"f g"},
    {"ExitThenFailure", u"try\n  exit\nfinally\n  fail f\nend", u"f !"},
};
INSTANTIATE_TEST_SUITE_P(Ends, WalkThreads, testing::ValuesIn(EndCases));

// Continue decides where the walk goes, ActionResult only what is reported: a result of false logs
// a failure, yet z follows and the run succeeds. Continue=false after a good action acts as a
// failure that a catch can take.
const TWalkCase ScriptCases[] = {
    {"SkippedBefore", u"group | before=SkipAction=true\n  say never\nsay z", u"z"},
    {"FailedAfter", u"say a | after=ActionResult=false\nsay z", u"a Failed by its script AfterAction. z"},
    {"GoesOnAfter", u"fail a | after=Continue=true\nsay z", u"a z"},
    {"EndsAfter", u"try\n  say a | after=Continue=false\n  say never\ncatch\n  say c\nend",
     u"a Failed by its script AfterAction. c"},
};
INSTANTIATE_TEST_SUITE_P(Scripts, WalkThreads, testing::ValuesIn(ScriptCases));

}  // namespace
