/*
 * Drives a project runner from the host's thread while the actions run on a thread of their own. A
 * test writes targets as text, tells the project task what to run, starts the runner and pumps it.
 * The end of a run reaches the host only through that pumping, whereas the log grows on the other
 * thread in the meantime. What the run did is then read from the recorded lines, the statuses of
 * the actions and the state of the runner.
 */
#include "SteppingSupport.h"

#include <algorithm>
#include <iterator>
#include <thread>

using namespace Orvane;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;

namespace {

class ProjectRunnerThreads : public TSteppingTest {
protected:
  // Gives what was said by a run that setUp has chosen. Cutting off one letter leaves the blank
  // behind it as separator: "D b" and "E c" become " b c", and the trimming takes the first blank.
  // The recorder keeps no empty lines, so there is a first character to look at.
  Text SaidBy(const std::function<void(TProjectTask&)>& setUp) {
    Runner.GetProjectTask()->Reset();
    setUp(*Runner.GetProjectTask());
    Runner.Run();
    Text said;
    for (auto& line : AwaitEnd())
      if (line[0] == u'D' || line[0] == u'E') said += line.substr(1);
    return Text(Trim(said));
  }
};

TEST_F(ProjectRunnerThreads, RunsWhatItIsToldTo) {
  auto first = Target(u"First", u"say a\ngroup\n  say b\n  say c\nsay d");
  auto second = Target(u"Second", u"fail e");
  auto third = Target(u"Third", u"say never");
  Runner.SetTargetsToRun({first->GetTargetID(), second->GetTargetID(), third->GetTargetID()});
  // Said resets the task before it runs, yet the three chosen targets stay chosen. The failure of
  // Second adds the "!" and keeps Third from being run.
  EXPECT_EQ(Said(), u"a b c d e !");
  EXPECT_EQ(ErrorOf([&] { Runner.SetTargetsToRun({u"{nowhere}"}); }),
            u"Target [{nowhere}] not found in project");

  // Children count from 0, so this is the group between "say a" and "say d".
  auto group = first->GetRootAction()->GetChildAction(1);
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunActionList(second); }), u"e");
  // Starting inside the group leaves out "say b" before it, but the run still climbs out of the
  // group to "say d".
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunFrom(first, group->GetChildAction(1)); }), u"c d");
  EXPECT_THAT(Run(), Contains(u"build failed"));
}

TEST_F(ProjectRunnerThreads, AnEmptyTargetIsPassedOverAsLongAsItIsEmpty) {
  Runner.GetProjectTask()->SetupForRunTargets({Target(u"First", u""), Target(u"Second", u"say b")});
  Runner.Run();
  EXPECT_THAT(AwaitEnd(), AllOf(Contains(u"D b"), Contains(u"[First").Times(0)));
  // Refills the target of the same name. The task is not reset between the runs, so it still holds
  // both targets, and only now has the first one something to run.
  Target(u"First", u"say a");
  Runner.Run();
  EXPECT_THAT(AwaitEnd(), AllOf(Contains(u"D b"), Contains(u"D a")));
}

// The host is busy while a run ends. It must hear of the end before another run changes anything.
TEST_F(ProjectRunnerThreads, TheNextRunBeginsAfterTheEndIsTold) {
  Target(u"Default", u"say a");
  int ends = 0;
  Runner.SetOnCompleted([&](TProjectRunner& runner) {
    // Replaces the callback of the fixture, so that AwaitEnd pumps on through the first end and
    // returns after the second. The task may be reset here, since the end is already told.
    IsCompleted = ++ends == 2;
    runner.GetProjectTask()->Reset();
    if (!IsCompleted) runner.Run();
  });
  Runner.Run();
  while (!Runner.GetStepper()->GetSummaryState().IsStopped) std::this_thread::yield();
  // The stepper has stopped, but nobody has pumped yet, so the runner still shows the state it has
  // without a run.
  EXPECT_EQ(Runner.GetState(), TSummaryState());
  // Adds no run: "D a" comes once from the run above and once from the one that the callback
  // starts.
  Runner.Run();
  EXPECT_EQ(ErrorOf([&] { Runner.GetProjectTask()->Reset(); }), u"The project is running");
  EXPECT_EQ(ErrorOf([&] { Runner.GetProjectTask()->SetupForRun(); }), u"The project is running");
  EXPECT_EQ(ends, 0);
  EXPECT_THAT(AwaitEnd(), Contains(u"D a").Times(2));
  EXPECT_TRUE(Runner.GetState().IsStopped);
}

TEST_F(ProjectRunnerThreads, SelectedActionsRunAsCopies) {
  auto target = Target(u"First", u"say a\ntry\n  fail %P%\ncatch\n  say c\nend\nsay z");
  auto parameter = target->GetParameters()->AddNewParameter(u"P");
  parameter->SetDefaultValue(u"b");
  auto tryAction = target->GetRootAction()->GetChildAction(1);
  // Only the try is selected, but the catch, which stands beside it in the tree, comes along. The
  // parameter of the target has no value in such a run, so %P% stays as it is written.
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunSelected(target, {tryAction}, true); }), u"%P% c");
  // Though copies ran, the status arrives at the original action; the one before it was not
  // selected and stays ready.
  EXPECT_EQ(tryAction->GetActionStatus(), TPMActionStatus::bsCompleted);
  EXPECT_EQ(target->GetRootAction()->GetChildAction(0)->GetActionStatus(), TPMActionStatus::bsReady);
  // Without its children the try runs alone and says nothing.
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunSelected(target, {tryAction}, false); }), u"");
  const auto all = target->GetRootAction()->GetChildActions();
  std::vector<Ref<TPMAction>> selected = all;
  // Names the children once more, although their parents already bring them along. Each must still
  // run a single time.
  for (auto& action : all) std::ranges::copy(action->GetChildActions(), std::back_inserter(selected));
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunSelected(target, selected, true); }), u"a %P% c z");
  Target(u"Default", u"say z");
  Runner.Run();  // the selection was for once
  EXPECT_THAT(AwaitEnd(), Contains(u"D z"));
  Runner.GetProjectTask()->SetupForRunSelected(target, {tryAction}, true);
  // Before the run starts, the next action is known by the ID of the original, not by one of a
  // copy.
  EXPECT_EQ(Runner.GetNextAction()->GetObjectID(), tryAction->GetObjectID());
  tryAction->SetEnabled(false);
  EXPECT_EQ(SaidBy([&](auto& task) { task.SetupForRunSelected(target, {tryAction}, true); }), u"");
  Runner.Run();  // also one that had nothing to run
  EXPECT_THAT(AwaitEnd(), Contains(u"D z"));
}

// Also when another wait of the host has pumped before.
TEST_F(ProjectRunnerThreads, TheHostHearsOfABreakpoint) {
  Target(u"Default", u"say a\nsay b | break\nsay c | break");
  Runner.ProjectTargetUpdated();
  EXPECT_EQ(Runner.GetNextAction()->GetDescription(), u"say a");
  int waits = 0;
  // Adds one for each change that the host hears of while the run waits.
  Runner.SetOnStateChanged([&](TProjectRunner& runner) { waits += runner.GetState().IsWaiting; });
  Runner.Run();
  while (!Runner.GetState().IsWaiting) std::this_thread::yield();
  // This takes what lies in the queue before the runner can. The Pump behind it must neither wait
  // forever nor tell of the breakpoint again.
  MainQueue::Pump();
  Runner.Pump(Forever);
  EXPECT_EQ(waits, 1);
  EXPECT_EQ(Runner.GetNextAction()->GetDescription(), u"say b");
  Runner.Run();
  while (!Runner.GetState().IsWaiting) std::this_thread::yield();  // it looks as if nothing had happened
  // The run went from one breakpoint to the next before the host looked, so the state is waiting
  // as before. The change must be told all the same.
  Runner.Pump();
  EXPECT_EQ(waits, 2);
  EXPECT_EQ(Runner.GetNextAction()->GetDescription(), u"say c");
  Runner.Run();
  // The lines were not taken at the breakpoints, so they cover the run from its start.
  EXPECT_THAT(AwaitEnd(), AllOf(Contains(u"break say b").Times(1), Contains(u"D b")));
}

TEST_F(ProjectRunnerThreads, TheHostHearsOfEachBreakpointHoweverQuickTheRunIs) {
  Target(u"Default", u"loop 500\n  say a | break");
  int waits = 0;
  Runner.SetOnStateChanged([&](TProjectRunner& runner) {
    if (!runner.GetState().IsWaiting) return;
    waits++;
    // Goes on from within the callback, so the next breakpoint may be reached before the host has
    // returned from this one. None of the 500 may be lost or merged with another.
    runner.Run();
  });
  Runner.Run();
  EXPECT_THAT(AwaitEnd(), Contains(u"D a").Times(500));
  EXPECT_EQ(waits, 500);
}

TEST_F(ProjectRunnerThreads, ThereIsNoBuildWithoutActions) {
  // With its single action off, the run logs nothing, not even "build", but AwaitEnd still returns
  // and the result is a success.
  EXPECT_THAT(Run(u"say never | off"), ElementsAre());
  EXPECT_TRUE(Runner.GetRunResult());
}

class TListener : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override {
    // The handlers name methods and not an object, so one table serves every listener.
    static const auto handlers =
        THandlersOf<TListener>().On(&TListener::HandleStart).On(&TListener::HandleEnd);
    return handlers;
  }
  void HandleStart(const TProjectStartedMessage& message) {
    Heard.push_back(message.Project->GetProjectID());
  }
  void HandleEnd(const TProjectCompletedMessage& message) { Heard.push_back(BoolToText(message.Result)); }
  std::vector<Text> Heard;
};

TEST_F(ProjectRunnerThreads, WhatEndsARunIsRaisedOnTheMainThread) {
  auto listener = Make<TListener>();
  EXPECT_TRUE(ProjectRunnerMessageService().SubScribe(listener));
  // A second subscription is refused, so the list below holds one start and one end and not two of
  // each.
  EXPECT_FALSE(ProjectRunnerMessageService().SubScribe(listener));
  EXPECT_EQ(Said(u"fail a"), u"a !");
  EXPECT_THAT(listener->Heard, ElementsAre(Project->GetProjectID(), u"False"));

  auto parameter = Target(u"Default", u"say a")->GetParameters()->AddNewParameter(u"Where");
  parameter->SetDefaultValue(u"%Nowhere%");
  // The error leaves Run before its AwaitEnd, so the end of this run is still to be fetched below.
  // The log then has no "[Default", since the target was not entered.
  EXPECT_EQ(ErrorOf([&] { Run(); }),
            u"[Expression Error]: Variable\\Object \"Nowhere\" does not exist! [%Nowhere‸%]");
  EXPECT_THAT(AwaitEnd(), ElementsAre(u"build", u"title Unsaved Project", u"build failed"));
  EXPECT_FALSE(Runner.GetRunResult());

  parameter->SetDefaultValue({});
  EXPECT_EQ(Said(), u"a");
  ProjectRunnerMessageService().UnSubScribe(listener);
  EXPECT_EQ(Said(), u"a");
  // Start and end of three runs; the fourth came after the listener had left.
  EXPECT_EQ(listener->Heard.size(), 6u);
}

TEST_F(ProjectRunnerThreads, TheProjectMayBeTakenAwayInTheMiddle) {
  Target(u"Default", u"hang | retry=9\nsay never");
  Runner.Run();
  while (!Runner.GetState().CanTerminateAction) Runner.Pump(Forever);
  Runner.SetProject(nullptr, nullptr);
  EXPECT_EQ(Runner.GetState(), TSummaryState());
  // The last line is there as soon as SetProject returns, so it has waited for the run. The nine
  // retries left do not revive the stopped action.
  EXPECT_EQ(Application->Channel->TakeLines().back(), u"build failed by a stop");
  Runner.Run();
  Runner.Pump();
  // Neither the run that was broken off nor the Run without a project calls the completed
  // callback.
  EXPECT_FALSE(IsCompleted);

  Runner.SetProject(Application, Project);
  EXPECT_EQ(Said(u"say a"), u"a");
}

// An action may need the main thread when it is told to stop, or at any other time.
TEST_F(ProjectRunnerThreads, TheMainThreadServesTheRun) {
  // Makes the run wait for the main thread at each line it tells, so it gets on only while that
  // thread serves the queue.
  Application->Channel->OnLine = [](const Text&) { MainQueue::RunAndWait([] {}); };
  EXPECT_EQ(Said(u"say a"), u"a");
  Target(u"Default", u"hang");
  // Nobody awaits this run. It is still hanging when the fixture is destroyed, which must end it
  // and meanwhile serve the lines it tells.
  Runner.Run();
}

}  // namespace
