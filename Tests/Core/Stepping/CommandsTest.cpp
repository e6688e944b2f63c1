/*
 * Sends commands to a running project and checks how it obeys: stop, pause, terminate, skip an
 * interval, step, and wait at breakpoints. Several tests tie a command to a log line, so that it
 * goes out at an exact point of the run, and then judge the run by its lines. GoOn returns true
 * when the run waits and false when it has ended, so a loop over it both drives a run to its end
 * and counts its pauses. IsCompleted is cleared before the same runner is used for another run.
 */
#include "SteppingSupport.h"

using namespace Orvane;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using enum TSteppingCommand;

namespace {

class CommandThreads : public TSteppingTest {
protected:
  // A project with a loop, a call, a Try block and a retry.
  CommandThreads() {
    Define(u"E");
    Target(u"Called", u"say c\ngroup\n  say d");
    Target(u"Default",
           u"loop 2\n  say a\ntry | retry=1\n  call Called\n  fail b\ncatch\n  say e\nfinally\n  say "
           u"f\nend\nsay z");
  }

  // Runs the project, and sends the command when the run tells its line number `place`.
  std::vector<Text> RunWith(TSteppingCommand command, size_t place) {
    // The counter sits behind a pointer because a lambda's own copies are constant. It is compared
    // before it is raised, so place 0 is the first line, and the command is sent just once.
    Application->Channel->OnLine = [=, this, count = std::make_shared<size_t>(0)](const Text&) {
      if ((*count)++ == place) Runner.GetStepper()->SendCommand(command);
    };
    Runner.GetProjectTask()->Reset();
    while (GoOn(&TProjectRunner::Run)) Pauses++;
    IsCompleted = false;
    return Application->Channel->TakeLines();
  }

  // Adds up over all runs; a test that looks at it sets it to 0 before each one.
  int Pauses = 0;
};

// Every start of an action, a group or a target has its end.
void ExpectWhole(const std::vector<Text>& lines) {
  auto count = [&](char16_t mark) {
    return std::ranges::count_if(lines, [&](auto& line) { return line[0] == mark; });
  };
  // An action logs > at its start, then < and ^ at its end, and a target logs [ and ]. Equal
  // counts show that nothing was left open, even in a run that was cut off.
  EXPECT_EQ(count(u'>'), count(u'<'));
  EXPECT_EQ(count(u'>'), count(u'^'));
  EXPECT_EQ(count(u'['), count(u']'));
}

TEST_F(CommandThreads, AStopIsObeyedAtEveryPoint) {
  const auto whole = Run();
  ExpectWhole(whole);
  // Tries each line of a full run in turn as the moment of the stop. It ends before the line that
  // closes the default target, since a stop after that has nothing left to prevent.
  for (size_t place = 0; whole[place] != u"]Default"; place++) {
    SCOPED_TRACE(ToUtf8(whole[place]));
    auto lines = RunWith(Stop, place);
    ExpectWhole(lines);
    EXPECT_FALSE(Runner.GetRunResult());
    EXPECT_TRUE(Runner.GetStepper()->IsInterrupted());
    EXPECT_EQ(lines.back(), u"build failed by a stop");
    // Once the stop is sent, lines that close what is open may follow, but no further action may
    // start.
    for (size_t after = place + 1; after < lines.size(); after++)
      EXPECT_FALSE(lines[after].starts_with(u"> "));
  }
  Application->Channel->OnLine = nullptr;
  // After all those stops a plain run must give the same lines as at first, so no stop may linger
  // in the runner.
  EXPECT_EQ(Run(), whole);
}

TEST_F(CommandThreads, APauseIsObeyedAtEveryPointAndChangesNothing) {
  const auto whole = Run();
  // A pause takes hold before the next action. From the start of the last action on there is none,
  // so the run is expected to pause once before this place and not at all from it on.
  const size_t lastAction = size_t(std::ranges::find(whole, u"> say z") - whole.begin());
  for (size_t place = 0; place < whole.size(); place++) {
    SCOPED_TRACE(ToUtf8(whole[place]));
    Pauses = 0;
    auto lines = RunWith(Pause, place);
    EXPECT_EQ(Pauses, place < lastAction);
    // The lines that the pause itself adds are dropped; the rest must match the undisturbed run
    // exactly.
    std::erase_if(lines, [](auto& line) {
      return line == u"pause" || line == u"go on" || line.starts_with(u"break ") ||
             line.starts_with(u"end break ");
    });
    EXPECT_EQ(lines, whole);
  }
}

TEST_F(CommandThreads, TerminateEndsWhatCanBeEnded) {
  Target(u"Called", u"hang | retry=3\nsay never");
  // The action logs "hanging" before it can be terminated.
  When(u"I hanging", {TerminateAction});
  // Both the called action and the call allow three retries, yet hanging is logged once:
  // terminating ends the run instead of starting another attempt.
  EXPECT_THAT(Run(u"call Called | retry=3\nsay never"),
              AllOf(Contains(u"I hanging").Times(1), Contains(u"E Terminating..."),
                    Contains(u"build failed by a stop")));

  // An action that can't be terminated goes on.
  When(u"D a", {TerminateAction});
  EXPECT_EQ(Said(u"say a\nsay b"), u"a b");
}

TEST_F(CommandThreads, TheIntervalAfterAnActionCanBeCutShort) {
  // The interval is so long that the test can only finish if the command cuts it short. Skipping
  // goes on to b, while stopping or terminating fails the run before b.
  const TextView actions = u"say a | pause=3600000\nsay b";
  When(u"pausing", {SkipPauseInterval});
  EXPECT_EQ(Said(actions), u"a b");
  When(u"pausing", {Stop});
  EXPECT_EQ(Said(actions), u"a Stop signalled. !");
  When(u"pausing", {TerminateAction});
  EXPECT_EQ(Said(actions), u"a Terminating... Action Terminated. !");
}

TEST_F(CommandThreads, AScriptThatHangsIsInterrupted) {
  When(u"I waiting", {TerminateAction});
  // The script never gives control back, so the command has to break into it from outside. Neither
  // the action that it belongs to nor the next one may speak.
  EXPECT_THAT(Run(u"say never | before=Action.Echo('waiting');while(true){}\nsay never"),
              AllOf(Contains(u"build failed by a stop"), Contains(u"D never").Times(0)));
}

TEST_F(CommandThreads, TheStateSaysWhatCanBeDone) {
  Target(u"Default", u"say a\nhang");
  Runner.ProjectTargetUpdated();
  EXPECT_EQ(Runner.GetState(), (TSummaryState{.IsStopped = true, .CanRun = true, .CanStepOver = true}));
  // The only step possible here is over, as the first action is no call, so this command starts
  // nothing.
  Runner.StepInto();
  EXPECT_TRUE(Runner.GetState().IsStopped);
  Target(u"Default", u"call Called\nhang");
  Runner.ProjectTargetUpdated();
  EXPECT_TRUE(Runner.GetState().CanStepInto);

  EXPECT_TRUE(GoOn(&TProjectRunner::StepOver));
  EXPECT_EQ(
      Runner.GetState(),
      (TSummaryState{.IsWaiting = true,
                     .CanRun = true,
                     .CanStepOver = true,
                     .CanStepInto = true,
                     .CanStop = true,
                     .WaitNumber = 1}));
  Runner.Run();
  while (!Runner.GetState().CanTerminateAction) Runner.Pump(Forever);
  EXPECT_EQ(
      Runner.GetState(),
      (TSummaryState{.IsRunning = true, .CanPause = true, .CanStop = true, .CanTerminateAction = true}));
  Runner.TerminateAction();
  AwaitEnd();
  EXPECT_TRUE(Runner.GetState().IsStopped);
  Runner.Stop();  // there is nothing to stop
  When(u"I hanging", {TerminateAction});
  // Reaching hang shows that the stop sent to an idle runner was not kept for this run.
  EXPECT_THAT(Run(), Contains(u"I hanging"));
}

// ---- Debugging ----

struct TStepCase {
  const char* Name;
  std::vector<void (TProjectRunner::*)()> Commands;  // then it runs to its end
  std::vector<Text> Places;  // where it waits
};
// GoogleTest finds this by its name and shows the case's name in place of its raw bytes.
void PrintTo(const TStepCase& step, std::ostream* out) { *out << step.Name; }

class StepThreads : public TSteppingTest, public testing::WithParamInterface<TStepCase> {};

TEST_P(StepThreads, WaitWhereTheUserExpects) {
  Target(u"Called", u"say c\nsay d | break");
  Target(u"Default", u"say a\ncall Called\nsay z");
  std::vector<Text> places;
  auto goOn = [&](void (TProjectRunner::*command)()) {
    if (!GoOn(command)) return false;
    // The last line reads like "break say d"; cutting its 6 leading characters leaves the action,
    // say d.
    places.push_back(Application->Channel->TakeLines().back().substr(6));
    return true;
  };
  // Each listed command must lead to a wait. After them the run goes on from breakpoint to
  // breakpoint until it ends.
  for (auto command : GetParam().Commands) ASSERT_TRUE(goOn(command));
  while (goOn(&TProjectRunner::Run)) continue;
  EXPECT_EQ(places, GetParam().Places);
  EXPECT_TRUE(Runner.GetRunResult());
}

constexpr auto Go = &TProjectRunner::Run, Over = &TProjectRunner::StepOver, Into = &TProjectRunner::StepInto;
// Stepping over the call still waits at say d, because the breakpoint inside the target holds.
// Stepping on from there leaves the target and waits at say z. In the last case a plain run
// follows instead, and it must not wait at say z.
const TStepCase StepCases[] = {
    {"Breakpoint", {}, {u"say d"}},
    {"StepOver", {Over, Over, Over, Over}, {u"say a", u"call Called", u"say d", u"say z"}},
    {"StepInto", {Over, Over, Into, Over}, {u"say a", u"call Called", u"say c", u"say d"}},
    {"OutOfACall", {Go, Over}, {u"say d", u"say z"}},
    {"GoesOnAfterACall", {Over, Over, Over}, {u"say a", u"call Called", u"say d"}},
};
INSTANTIATE_TEST_SUITE_P(Steps, StepThreads, testing::ValuesIn(StepCases));

using BreakPointThreads = TSteppingTest;

TEST_F(BreakPointThreads, TellThatTheRunWaits) {
  Target(u"Default", u"say a | break\nsay b | break");
  while (GoOn(&TProjectRunner::Run)) continue;
  // The wait comes before the action starts, so the break lines stand ahead of its > line.
  EXPECT_THAT(Application->Channel->TakeLines(),
              ElementsAre(u"build", u"title Unsaved Project", u"[Default",  //
                          u"break say a", u"go on", u"end break say a",  //
                          u"> say a", u"D a", u"< say a", u"^ say a",  //
                          u"pause", u"break say b", u"go on", u"end break say b",  //
                          u"> say b", u"D b", u"< say b", u"^ say b", u"]Default", u"build done"));
  IsCompleted = false;

  EXPECT_TRUE(GoOn(&TProjectRunner::Run));
  Runner.Stop();
  // Stopped while it waits, the run logs no go on and say a never starts, but the target and the
  // build still get their closing lines.
  EXPECT_THAT(AwaitEnd(), ElementsAre(u"build", u"title Unsaved Project", u"[Default", u"break say a",
                                      u"end break say a", u"]Default failed", u"build failed by a stop"));
}

TEST_F(BreakPointThreads, HoldByTheirConditions) {
  auto action =
      Target(u"Default", u"loop 3\n  say a | break")->GetRootAction()->GetChildAction(0)->GetChildAction(0);
  auto countPauses = [&] {
    int count = 0;
    while (GoOn(&TProjectRunner::Run)) count++;
    IsCompleted = false;
    return count;
  };
  // The loop passes the breakpoint three times, so it holds 3 times. A false condition makes that
  // 0, and a pass count of 2 makes it 2.
  EXPECT_EQ(countPauses(), 3);
  action->GetBreakPoint()->SetCondition(u"false");
  EXPECT_EQ(countPauses(), 0);
  action->GetBreakPoint()->Reset();
  action->GetBreakPoint()->SetPassCount(2);
  EXPECT_EQ(countPauses(), 2);
  action->GetBreakPoint()->SetPassCount(0);
  action->GetBreakPoint()->SetCondition(u"perhaps");
  // A condition that can't be evaluated holds the run as if it were true, and logs its error at
  // each of the three passes.
  EXPECT_EQ(countPauses(), 3);
  EXPECT_THAT(Application->Channel->TakeLines(),
              Contains(u"T Error in the condition of a breakpoint : Error In Expression:\r\nReferenceError\r\n"
                       u"identifier 'perhaps' undefined")
                  .Times(3));
  // The project's switch overrides the breakpoint, which is itself still set.
  Runner.GetProjectTask()->SetEnableBreakPoints(false);
  EXPECT_EQ(countPauses(), 0);
}

}  // namespace
