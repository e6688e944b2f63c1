/*
 * Runs single actions in a recording context and compares the lines they log, their status and
 * their result. The work of an action is a lambda, and `Attempts` tells how often it was called.
 * Scripts are stood in for by `OnExecuteScript` of the context, which returns whether the script
 * succeeded. In the second half RunUntil runs the action on another thread, waits for a certain
 * line and then steps in from the test's own thread, so those tests hang on the order of lines and
 * not on timing.
 */
#include "TestProject.h"

#include <thread>

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;
using enum TPMActionStatus;

namespace {

bool Fail(TWorkAction&) { return false; }

TEST(ActionRun, RetriesAsOftenAsAllowed) {
  auto context = Make<TRecordingContext>();
  // Succeeds at the third attempt, thus after two retries, and the other three that are allowed
  // aren't used.
  auto action = Make<TWorkAction>([](TWorkAction& self) { return self.Attempts == 3; });
  action->SetMaxRetryAttempts(5);
  action->SetRetryPauseInterval(0);
  EXPECT_TRUE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(),
              ElementsAre(u"W Retrying action (1 of 5)...", u"W Retrying action (2 of 5)..."));
  EXPECT_EQ(action->GetActionStatus(), bsCompleted);

  action->Work = Fail;
  action->SetMaxRetryAttempts(1);
  // Ignoring a failure changes the status only; Run still returns false.
  action->SetIgnoreFailure(true);
  EXPECT_FALSE(context->Run(*action));
  EXPECT_EQ(action->GetRetryCount(), 1u);  // counted anew
  EXPECT_EQ(action->GetActionStatus(), bsErrorIgnored);
}

// For a block of this type the retries are up to whoever runs it. So the action makes one attempt
// in spite of the three retries allowed, and the count set from outside stays as it is.
TEST(ActionRun, ABlockIsRetriedByItsRunner) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>(Fail);
  action->Type = TPMActionType::atTryAction;
  action->SetMaxRetryAttempts(3);
  action->SetRetryCount(2);
  EXPECT_FALSE(context->Run(*action));
  EXPECT_EQ(action->Attempts, 1);
  EXPECT_EQ(action->GetRetryCount(), 2u);
}

TEST(ActionRun, AScriptDecidesAboutRetries) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>(Fail);
  action->SetMaxRetryAttempts(9);
  action->SetRetryPauseInterval(0);
  SetScript(*action, u"OnRetry", u"at most two");
  context->OnExecuteScript = [](TPMAction& running, const Text& name, Variant&) {
    auto& params = running.GetScriptByName(name)->GetParams();
    EXPECT_EQ(params.GetParamByName(u"Action")->Value.ToObject(), &running);
    // The answer goes through the parameter, while the return value only says that the script ran.
    // Refusing the third retry leaves the first attempt and two retries, which makes three
    // attempts.
    if (params.GetParamByName(u"CurrentRetry")->Value.ToInt() == 3)
      params.GetParamByName(u"AllowRetry")->Value = false;
    return true;
  };
  EXPECT_FALSE(context->Run(*action));
  EXPECT_EQ(action->Attempts, 3);

  context->OnExecuteScript = nullptr;  // as when it doesn't compile
  context->TakeLines();
  EXPECT_FALSE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), Contains(Starts(u"E Could not execute OnRetry script")));
  EXPECT_EQ(action->GetActionStatus(), bsError);

  // The script's `Action` parameter pointed to the action during the run. A counted reference left
  // in it would keep both alive for good.
  WeakRef<TPMAction> gone = action;
  action = nullptr;
  EXPECT_FALSE(gone.IsAlive());  // no script holds its action
}

// The message of an EFailAction is logged alone. Any other exception is announced as unhandled,
// with the name of the action, and its status is bsError even where failures are ignored.
TEST(ActionRun, FailuresAreToldByTheirKind) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>([](TWorkAction&) -> bool { throw EFailAction(u"No such folder"); });
  EXPECT_FALSE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), ElementsAre(u"E No such folder"));
  EXPECT_EQ(action->GetErrors(), u"No such folder");

  action->Work = [](TWorkAction&) -> bool { throw Exception(u"Out of luck"); };
  action->SetIgnoreFailure(true);
  EXPECT_FALSE(context->Run(*action));
  auto lines = context->TakeLines();
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0], u"E An Unhandled Exception occured in Action : Work");
  EXPECT_EQ(lines[1], u"E Out of luck");
  EXPECT_EQ(action->GetActionStatus(), bsError);
}

TEST(ActionRun, AnErrorAfterTheWorkIsNoSuccess) {
  auto context = Make<TRecordingContext>();
  auto project = Make<TTestProject>();
  // An integer variable can't take the text that is logged, so storing the output fails after the
  // work itself has returned true.
  project->Define(u"Log", u"0", TVariableType::btInteger);
  auto action =
      project->Add(Make<TWorkAction>([](TWorkAction& self) { return self.LogInfo(u"no number"), true; }));
  action->SetLogToVariable(u"Log");
  EXPECT_FALSE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), Contains(Starts(u"E Log to Variable failed : ")));
}

TEST(ActionRun, AVariableGetsTheOutputOfTheLastTryAlone) {
  auto context = Make<TRecordingContext>();
  auto project = Make<TTestProject>();
  project->Define(u"Log", u"");
  auto action = project->Add(Make<TWorkAction>([](TWorkAction& self) {
    // The retry count is 0 in the first try, which logs `try 0` and fails. The second logs `try 1`
    // and succeeds, and only its line may be left in the variable.
    self.LogInfo(u"try ", IntToText(self.GetRetryCount()));
    return self.GetRetryCount() == 1;
  }));
  action->SetLogToVariable(u"Log");
  action->SetMaxRetryAttempts(3);
  action->SetRetryPauseInterval(0);
  EXPECT_TRUE(context->Run(*action));
  EXPECT_EQ(project->ValueOf(u"Log"), u"try 1\r\n");
}

TEST(ActionRun, AnActionMayPassItselfOver) {
  auto context = Make<TRecordingContext>();
  // A status that the work sets by itself must not be overwritten with bsCompleted afterwards.
  auto action =
      Make<TWorkAction>([](TWorkAction& self) { return self.SetActionStatus(bsCompletedSkipped), true; });
  EXPECT_TRUE(context->Run(*action));
  EXPECT_EQ(action->GetActionStatus(), bsCompletedSkipped);
}

TEST(ActionRun, NeedsAContext) {
  auto action = Make<TWorkAction>();
  EXPECT_EQ(ErrorOf([&] { action->DoExecute(); }), u"FContext is nil in DoExecute");
  EXPECT_THROW(action->StartAction(nullptr), EAssertionFailed);
  // Without a context the error is neither raised nor counted.
  action->LogError(u"Nobody hears it");
  EXPECT_EQ(action->GetErrorCount(), 0);
}

TEST(ActionRun, LogsItsPropertiesWithoutSecrets) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>();
  action->SetLogActionProperties(true);
  const TSecretsInSight secrets;
  TSecretsInSight::Add(u"letmein");
  // The secret stands at both ends, and each place is masked on its own. The line break turns into
  // two blanks, so that a property takes one line of the log.
  action->Source = Concat({u"letmein", Text(38, u'x'), u"letmein\r\n"});
  // This value was never added to the secrets; the property is masked whatever it holds.
  action->Cookie = u"secret";
  EXPECT_TRUE(context->Run(*action));
  auto lines = context->TakeLines();
  EXPECT_EQ(lines.front(), u"{I Action Properties");
  EXPECT_EQ(lines.back(), u"}I");
  EXPECT_THAT(lines, Contains(Concat({u"I Source = *****", Text(38, u'x'), u"*****  "})));
  EXPECT_THAT(lines, Contains(u"I Cookie = ****"));
  EXPECT_THAT(lines, Contains(u"I PauseInterval = 0"));
  // ErrorCount is a property that must be left out of the list.
  EXPECT_THAT(lines, testing::Not(Contains(Starts(u"I ErrorCount"))));
}

TEST(ActionRun, ATitleThatCantBeExpandedIsAWarning) {
  auto context = Make<TRecordingContext>();
  auto project = Make<TTestProject>();
  auto action = project->Add(Make<TWorkAction>());
  // The variable isn't defined in the project. That costs a warning, but the action runs and
  // succeeds.
  action->SetActionLogTitle(u"Build %Missing");
  EXPECT_TRUE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), ElementsAre(Starts(u"W Expanding log title failed : ")));
}

// ---- From other threads ----

// Runs the action on a thread of its own. When it logs the awaited line, calls `interfere` on this thread.
bool RunUntil(TPMAction& action, const Text& awaited, TRecordingContext& context,
              std::function<void()> interfere) {
  // Stays set once the line has come, so it doesn't matter whether that happens before or after
  // Wait begins.
  Event said(Event::Reset::Manual);
  // Set before the thread starts, lest an early line be missed. It is called on the thread that
  // logs.
  context.OnLine = [&](const Text& line) {
    if (line == awaited) said.Set();
  };
  bool result = false;
  std::thread runner([&] { result = context.Run(action); });
  // A failed expectation doesn't leave the function, which matters here: destroying a thread that
  // hasn't been joined ends the program.
  EXPECT_TRUE(said.Wait(10'000));
  interfere();
  runner.join();
  // The handler refers to variables of this function and must not outlive it.
  context.OnLine = nullptr;
  return result;
}

// A pause that no test sits out: with it a run ends soon only when something cuts the pause short.
constexpr uint32_t TooLong = 600'000;

TEST(ActionRunThreads, APauseCanBeSkipped) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>();
  action->SetPauseInterval(TooLong);
  EXPECT_FALSE(action->CanSkipPause());
  EXPECT_TRUE(RunUntil(*action, u"pausing", *context, [&] {
    EXPECT_TRUE(action->CanSkipPause());
    EXPECT_TRUE(action->GetCanTerminate());
    action->SkipPause();
  }));
  EXPECT_THAT(context->TakeLines(), ElementsAre(u"pausing", u"continuing"));

  // The long pause is still set, so this run would hang if a failure paused as well.
  action->Work = Fail;
  EXPECT_FALSE(context->Run(*action));  // what fails doesn't pause
}

TEST(ActionRunThreads, TerminatingEndsAPauseAndTheSuccess) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>();
  action->SetPauseInterval(TooLong);
  EXPECT_FALSE(RunUntil(*action, u"pausing", *context, [&] { action->TerminateAction(); }));
  // `E Terminating...` comes from the test's thread and `continuing` from the runner, so their
  // order isn't fixed.
  EXPECT_THAT(context->TakeLines(), testing::UnorderedElementsAre(u"pausing", u"E Terminating...",
                                                                  u"continuing", u"E Action Terminated."));
  EXPECT_EQ(action->GetActionStatus(), bsError);
}

TEST(ActionRunThreads, NothingIsTriedAgainOnceItIsOver) {
  for (bool terminate : {false, true}) {
    auto context = Make<TRecordingContext>();
    auto action = Make<TWorkAction>(Fail);
    action->SetMaxRetryAttempts(3);
    // The awaited line announces the retry before this pause begins, so the order to end reaches
    // the action ahead of the second attempt.
    action->SetRetryPauseInterval(TooLong);
    EXPECT_FALSE(RunUntil(*action, u"W Retrying action (1 of 3)...", *context,
                          [&] { terminate ? action->TerminateAction() : action->StopSignalled(); }));
    EXPECT_EQ(action->Attempts, 1);
  }
}

TEST(ActionRunThreads, AStopThatComesFirstKeepsItFromRunning) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>();
  // The steps of a run are taken one by one here, because the stop has to fall between the start
  // and the execution.
  action->StartAction(context);
  std::thread([&] { action->StopSignalled(); }).join();
  EXPECT_FALSE(action->DoExecute());
  // An action that never ran keeps the status it had after its start.
  EXPECT_EQ(action->GetActionStatus(), bsReady);
  action->EndAction(false);
  EXPECT_TRUE(context->Run(*action));  // the next run is another one
}

TEST(ActionRunThreads, WorkThatWaitsLearnsOfItsEnd) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>([](TWorkAction& self) {
    auto terminated = self.GetTerminateSignal();
    // Both this and the signal must be ready before the line is logged, for TerminateAction may
    // come right after it.
    self.SetCanTerminate(true);
    self.LogInfo(u"waiting");
    // The wait gives true when the signal came, and that is a failure of the work.
    return !terminated->WaitFor(TooLong);
  });
  EXPECT_FALSE(RunUntil(*action, u"I waiting", *context, [&] { action->TerminateAction(); }));
}

// A script that hangs, or a log that can't keep up, must not hold up those who want to end the run.
TEST(ActionRunThreads, OrdersDontWaitForAMessageUnderWay) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>([](TWorkAction& self) { return self.LogInfo(u"hello"), true; });
  SetScript(*action, u"OnStatusMessage", u"hangs until the action is terminated");
  context->OnExecuteScript = [&](TPMAction& running, const Text&, Variant&) {
    // The first call announces itself and sleeps until the action is terminated. Calls after that
    // return at once, or the message about the termination would hang too.
    if (!running.IsTerminated()) {
      context->SendSetLogTitleMessage(u"in script");
      running.Sleep(TooLong);
    }
    return true;
  };
  RunUntil(*action, u"title in script", *context, [&] { action->TerminateAction(); });
  // The order to terminate gets through while `hello` is still being handled, but its own message
  // is logged behind that one.
  EXPECT_THAT(context->TakeLines(), ElementsAre(u"title in script", u"I hello", u"E Terminating..."));
}

TEST(ActionRunThreads, MessagesOfAllThreadsAreComplete) {
  auto context = Make<TRecordingContext>();
  auto project = Make<TTestProject>();
  project->Define(u"Log", u"");
  constexpr int Threads = 4, Each = 500;
  auto action = project->Add(Make<TWorkAction>([](TWorkAction& self) {
    std::vector<std::thread> readers;
    for (int i = 0; i < Threads; i++)
      readers.emplace_back([&] {
        for (int line = 0; line < Each; line++) self.SendMessage(u"line", TStatusTag::Error);
      });
    for (auto& reader : readers) reader.join();
    return true;
  }));
  action->SetLogToVariable(u"Log");
  SetScript(*action, u"OnStatusMessage", u"says more");
  context->OnExecuteScript = [](TPMAction& running, const Text&, Variant&) {
    running.LogInfo(u"more");
    return true;
  };
  // The run succeeds despite 2000 logged errors: they are counted, but don't decide about the
  // result.
  std::thread([&] { EXPECT_TRUE(context->Run(*action)); }).join();
  constexpr size_t total = Threads * Each;
  // Four threads with 500 lines each give 2000, and the script adds one to each, which makes 4000.
  // Were its own messages handed to it again, there would be more.
  EXPECT_EQ(context->TakeLines().size(), 2 * total);
  EXPECT_EQ(action->GetErrorCount(), int(total));
  EXPECT_EQ(SplitLines(project->ValueOf(u"Log")).size(), total);  // what the script says isn't output
}

}  // namespace
