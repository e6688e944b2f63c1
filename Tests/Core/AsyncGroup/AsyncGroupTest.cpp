/*
 * Runs parallel groups written as outlines and checks the messages they give: whether branches
 * overlap, obey the thread limit, and cope with failures, retries and stops. Branches finish in
 * any order, so the table-driven cases sort the messages before comparing them. Two helper actions
 * replace guesses about timing: `meet` blocks until enough branches are inside it together, and
 * `keep` holds a lock until it is stopped. The suite's set-up must register both before an outline
 * can name them.
 */
#include "../OutlinedProject.h"

#include "Core/BuiltInActions/Async/ParallelGroupAction.h"

#include <random>

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Waits until `Count` of these actions run at the same time: it fails if branches run one after the other.
class TMeetingAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TMeetingAction>& c) {
    c.Base<TPMAction>().StoredAs(u"meet").Title(u"Meet");
    c.Published(u"Count", &TMeetingAction::FCount);
  }
  // The counters are static, so actions that run at one time share one meeting point and must
  // agree on Count. With Count=3 the first two bring `waiting` to 1 and 2 and sleep; the third
  // brings it to 3, sets it back to 0 and raises `meetings`, which wakes them. Without partners
  // the wait gives false after 60 seconds, so a serial run fails rather than hangs.
  bool Execute() override {
    static std::mutex lock;
    static std::condition_variable changed;
    static int32_t waiting = 0, meetings = 0;
    std::unique_lock guard(lock);
    Present++;
    Most = std::max(Most, Present);
    // Must be read before `meetings` can go up: the last to arrive then finds its own wait already
    // fulfilled, and a sleeper is freed by its own meeting even if the next one is gathering.
    const int32_t meeting = meetings;
    if (++waiting == FCount) {
      waiting = 0;
      meetings++;
      changed.notify_all();
    }
    const bool hasMet = changed.wait_for(guard, std::chrono::seconds(60), [&] { return meetings > meeting; });
    Present--;
    return hasMet;
  }
  // Changed under the lock in Execute. Most keeps its peak for the life of the process, so a test
  // that reads it sets it to 0 first.
  static inline int32_t Present = 0, Most = 0;

private:
  int32_t FCount = 2;
};

// Holds a lock that other branches need, until it is stopped.
class TKeepingAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TKeepingAction>& c) {
    c.Base<TPMAction>().StoredAs(u"keep").Title(u"Keep");
  }
  // The same ID for all `keep` actions, so the one that gets the lock makes the others wait.
  Text GetObjectLockID() const override { return u"kept"; }
  bool Execute() override {
    LogInfo(u"keeping");
    return Sleep(Forever);
  }
};

Text Times(TextView lines, int count) {
  Text text;
  for (; count > 0; count--) text += lines;
  return text;
}

class AsyncGroupThreads : public TOutlineTest {
protected:
  // Hides the base's static function of the same name, so it has to call that one itself.
  static void SetUpTestSuite() {
    TOutlineTest::SetUpTestSuite();
    TSerializationRegistry::RegisterClasses<TMeetingAction, TKeepingAction>();
  }
  AsyncGroupThreads() {
    Define(u"E");
    Define(u"Where");
    Define(u"Shared");
    Define(u"Count", u"0", TVariableType::btInteger);
  }
  // Branches may speak in any order.
  Text SaidSorted(TextView outline) {
    // Sorting goes by character code, so capitals and `[` come before small letters, and an error
    // text often precedes what was said before it. The ` !` of a failed run is added afterwards
    // and stays last.
    std::vector<Text> words = Messages(outline, u"DE");
    std::ranges::sort(words);
    return Join(words, u" ") + (Succeeded ? u"" : u" !");
  }
};

struct TBranchCase {
  const char* Name;
  TextView Outline, Said;
};
void PrintTo(const TBranchCase& branches, std::ostream* out) { *out << branches.Name; }

class BranchCaseThreads : public AsyncGroupThreads, public testing::WithParamInterface<TBranchCase> {};

TEST_P(BranchCaseThreads, RunBesideEachOther) { EXPECT_EQ(SaidSorted(GetParam().Outline), GetParam().Said); }

// Nested needs four `meet` at once, so both inner groups must overlap. OncePerPass has three
// passes, 0 to 2, because ToValue is included. In RetriedFromTheBeginning the first try says 0 and
// 1 and fails with x, then the retry says 0, 1 and 2, which sorts to `0 0 1 1 2 x`.
// FailingStopInABranch says a once although two retries are allowed, so a stop isn't retried.
const TBranchCase BranchCases[] = {
    {"AllAtOnce",
     uR"(
action.group.parallel
  meet Count=3
  meet Count=3
  action.group
    meet Count=3
    say a
say b)",
     u"a b"},
    {"NothingToRun",
     uR"(
action.group.parallel
  action.comment
  action.group Enabled=False
    say never
say z)",
     u"z"},
    {"Nested",
     uR"(
action.group.parallel
  action.group.parallel
    meet Count=4
    meet Count=4
  action.group.parallel
    meet Count=4
    meet Count=4
say z)",
     u"z"},
    {"OncePerPass",
     uR"(
action.forloop ToValue=2 PMVariable=Where
  action.group.parallel
    say a%Where%
    say b%Where%)",
     u"a0 a1 a2 b0 b1 b2"},
    {"VariablesOfTheGroup",
     uR"(
action.group.parallel
  variable Name=Own DefaultValue=x
  say a%Own%
  action.group
    variable Name=Own DefaultValue=y
    say b%Own%)",
     u"ax by"},
    {"OneAfterTheOther",
     uR"(
action.group.parallel DisableAsync=True
  set Shared a
  say %Shared%
  action.forloop ToValue=1
    say c)",
     u"a c c"},
    // What leads from one sibling to the next must not lead from one branch to the next.
    {"SwitchAsBranch",
     uR"(
action.group.parallel
  action.switch SwitchValue=a
    action.case CaseValue=a
      say a
  action.forloop ToValue=1
    action.loop.exit
  say b)",
     u"a b"},
    {"LoopAroundTheGroup",
     uR"(
action.forloop ToValue=9
  action.group.parallel
    action.group
      action.loop.exit
    say a)",
     u"No loop found.. the Exit Loop action must be inside a loop or iterator. a !"},
    {"PreviousOfABranch",
     uR"(
action.group.parallel
  say a
  action.if.prevfailed)",
     u"Error : Action has no Previous Sibling! a !"},
    {"ExitOfATarget",
     uR"(
action.group.parallel
  action.group
    action.actionlist.exit
    say never
  say a
say z)",
     u"a z"},
    {"FailureInATry",
     uR"(
action.try
  action.group.parallel
    action.raise ExceptionMessage=one
    action.group
      say a
    action.group
      action.raise ExceptionMessage=two
  say never
action.catch ErrorsVariableName=E ErrorActionVariableName=Where
  say [%E%][%Where%]
action.end
say z)",
     u"[one\r\n\r\ntwo][Raise Exception [one]\r\n\n\nRaise Exception [two]] a one two z"},
    {"FailureThatIsIgnored",
     uR"(
action.group.parallel IgnoreFailure=True
  action.raise ExceptionMessage=x
  say a
say z)",
     u"a x z"},
    {"RetriedFromTheBeginning",
     uR"(
action.group.parallel MaxRetryAttempts=1 RetryPauseInterval=0
  action.forloop ToValue=2 PMVariable=Where
    say %Where%
    action.ifthen Value1=%Where% Value2=1
      once x)",
     u"0 0 1 1 2 x"},
    // The others go on to their end, and then the run stops.
    {"StopInABranch",
     uR"(
action.group.parallel
  action.group
    meet
    action.build.stop BuildResult=True
    say never
  action.group
    meet
    say a
say never)",
     u"a"},
    {"FailingStopInABranch",
     uR"(
action.try
  action.group.parallel MaxRetryAttempts=2
    action.build.stop
    say a
action.finally
  say f
action.end
say never)",
     u"Run Stopped a f !"},
    {"PartsOfBlocks",
     uR"(
action.group.parallel
  action.try
  action.catch
  action.end
  say never)",
     u"Action : Catch - cannot be an immediate child of an async group! "
     u"Action : End - cannot be an immediate child of an async group! "
     u"Action : Try - cannot be an immediate child of an async group! !"},
    {"BlocksFurtherDown",
     uR"(
action.group.parallel
  action.group
    action.try
      action.raise ExceptionMessage=x
    action.catch
      say a
    action.end)",
     u"a x"},
};
// The names become part of the test names, so they must be unique and free of spaces.
INSTANTIATE_TEST_SUITE_P(Cases, BranchCaseThreads, testing::ValuesIn(BranchCases),
                         [](auto& info) { return std::string(info.param.Name); });

TEST_F(AsyncGroupThreads, NeverRunsMoreThanItMay) {
  // The peak outlives a test, and the case with four meeting at once would leave 4 here.
  TMeetingAction::Most = 0;
  // A limit of 1 is raised to 2, as the second message shows. Ten branches then meet in five
  // pairs; under a real limit of 1 the first would wait for a partner that can't start.
  EXPECT_THAT(Messages(u"action.group.parallel LimitThreads=True MaxThreads=1 ThreadStartDelay=0" +
                       Times(u"\n  meet Count=2", 10)),
              ElementsAre(u"I Running child actions asynchronously", u"I Thread Limit: 2"));
  EXPECT_TRUE(Succeeded);
  EXPECT_EQ(TMeetingAction::Most, 2);
}

// The first branch ends only when the second one, which starts later, has started.
TEST_F(AsyncGroupThreads, StartsOneAfterTheOther) {
  const auto begin = std::chrono::steady_clock::now();
  EXPECT_THAT(Messages(u"action.group.parallel ThreadStartDelayMs=50\n  meet\n  meet", u"I"),
              Contains(u"Delay Start: 50ms"));
  EXPECT_TRUE(Succeeded);
  // Two branches with 50 ms each: the delay has to count for the first branch too.
  EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(100));
}

TEST_F(AsyncGroupThreads, SharesVariablesAndTargets) {
  // Eight branches with 25 passes (0 to 24) call one target 200 times. A lost append would leave a
  // shorter text, and a lost argument would add the default y.
  EXPECT_EQ(Said(u"action.group.parallel" + Times(uR"(
  action.forloop ToValue=24
    action.actionlist.run ActionListID=Append
      target.argvalue VariableName=Letter Value=x)", 8) + uR"(
target Append Letter=y
  action.variable.append VariableName=Shared NewValue=%Letter%)"),
            u"");
  EXPECT_EQ(ValueOf(u"Shared").ToText(), Text(200, u'x'));

  // Again 200 passes, now on one number: if two branches read the same value before writing, the
  // sum stays below 200.
  Said(u"action.group.parallel" + Times(uR"(
  action.forloop ToValue=24
    action.variable.set VariableName=Count ApplyToExisting=True Modifier=smIncrement)", 8));
  EXPECT_EQ(ValueOf(u"Count").ToText(), u"200");
}

TEST_F(AsyncGroupThreads, StopsInTheMiddle) {
  const TextView outline = uR"(
action.group.parallel LimitThreads=True MaxThreads=2
  action.group
    hang
    say never
  action.group
    hang
  say never
say never)";
  for (auto command : {TSteppingCommand::Stop, TSteppingCommand::TerminateAction}) {
    // Atomic, because the branches may report from different threads. The commands go out at the
    // second `hanging` line, when both allowed threads are busy and the third branch still waits
    // for a place.
    std::atomic<int> hanging = 0;
    OnLine = [&](const Text& line, TStepper& stepper) {
      if (line != u"I hanging" || ++hanging < 2) return;
      stepper.SendCommand(command);
      stepper.SendCommand(TSteppingCommand::TerminateAction);
    };
    const auto lines = Run(outline);
    EXPECT_THAT(lines, Contains(u"build failed by a stop"));
    // Pos gives 0 for a text that isn't found, so none of the three `say never` ran.
    EXPECT_EQ(Pos(u"never", Join(lines, u" ")), 0u);
  }
}

TEST_F(AsyncGroupThreads, DoesNotStartWhatWaitedForItsTurnWhenItWasStopped) {
  OnLine = [](const Text& line, TStepper& stepper) {
    // Comes from the action that holds the lock. Ending it frees the lock, and the two that wait
    // must notice that the run is over instead of taking their turn.
    if (line != u"I keeping") return;
    std::this_thread::sleep_for(std::chrono::milliseconds(50));  // until the others wait
    stepper.SendCommand(TSteppingCommand::TerminateAction);
    stepper.SendCommand(TSteppingCommand::Stop);
  };
  const auto lines = Run(u"action.group.parallel\n" + Times(u"  keep\n", 3));
  EXPECT_EQ(std::ranges::count(lines, u"> Keep"), 1) << ToUtf8(Join(lines, u"\n"));
}

// Stops runs at random moments. The thread sanitizer finds races that no assertion sees.
TEST_F(AsyncGroupThreads, StopsAtAnyMoment) {
  // The fixed seed repeats the same line counts and commands, though not the way the threads
  // interleave.
  std::mt19937 random(17);
  for (int round = 0; round < 50; round++) {
    std::atomic<int> linesToGo = int(random() % 60);
    const auto command = random() % 2 ? TSteppingCommand::Stop : TSteppingCommand::TerminateAction;
    std::optional<std::thread> user;
    OnLine = [&](const Text&, TStepper& stepper) {
      // The count passes 0 once and then goes on below it, so a single line starts the thread. If
      // the run has fewer lines, no command is sent and `user` stays empty.
      if (linesToGo-- != 0) return;
      // A thread of its own lets the command arrive while branches are in the middle of something.
      // The Ref keeps the stepper alive if the run ends first.
      user.emplace([command, stepper = Ref<TStepper>(&stepper)] { stepper->SendCommand(command); });
    };
    Run(u"action.forloop ToValue=1\n  action.group.parallel LimitThreads=True MaxThreads=3" + Times(uR"(
    action.forloop ToValue=1 PMVariable=Count
      action.variable.append VariableName=Shared NewValue=x
      action.group.parallel
        action.actionlist.run ActionListID=Called
        say a)", 4) + u"\ntarget Called\n  set Shared %Shared%x");
    // Destroying a thread that is still joinable would end the program.
    if (user) user->join();
  }
}

TEST_F(AsyncGroupThreads, DescribesItself) {
  // ThreadStartDelay is in seconds, so 2 is shown as 2000ms. With async disabled the thread limit
  // isn't shown, though it is set.
  const std::pair<TextView, TextView> cases[] = {
      {u"", u"ASync Action Group"},
      {u" DisableAsync=True LimitThreads=True MaxThreads=3", u"ASync Action Group [Async Disabled]"},
      {u" LimitThreads=True MaxThreads=3 ThreadStartDelay=2",
       u"ASync Action Group [Thread Limit: 3, Delay Start: 2000ms]"},
      {u" ThreadStartDelayMs=2500", u"ASync Action Group [Delay Start: 2500ms]"},
  };
  for (auto& [settings, description] : cases) {
    Load(Concat({u"action.group.parallel", settings}));
    auto root = Project->GetActionLists()->GetStartActionList()->GetRootAction();
    EXPECT_EQ(root->GetChildAction(0)->GetDescription(), description);
  }
}

}  // namespace
