/*
 * Tests the course that waiting actions share: initialise, test a condition repeatedly, then go
 * on, time out, stop or report an error. The test action counts down its tests, and the context of
 * the fixture answers script requests without an engine. Run returns the messages of one run and
 * leaves its outcome in Succeeded.
 */
#include "Core/Actions/BaseWaitAction.h"
#include "TestProject.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class TWaitForTestAction : public TBaseWaitAction {
public:
  static void Describe(ClassBuilder<TWaitForTestAction>& c) { c.Base<TBaseWaitAction>().Title(u"Wait"); }
  TWaitForTestAction() { ClassInfo::Of<TWaitForTestAction>(); }
  void InitialiseWaitFunction() override {
    if (!Fault.empty()) throw EWaitException(Fault);
  }
  // Holds when the counter is 0 before the decrement: a start of 2 fails twice and holds at the
  // third test. A start of -1 counts away from 0, for a wait that has to end some other way.
  bool TestWaitCondition() override { return TestsToGo-- == 0; }
  void FinalizeWaitFunction() override { IsFinalized = true; }

  int TestsToGo = 0;
  bool IsFinalized = false;
  Text Fault;
};

class WaitThreads : public testing::Test {
protected:
  WaitThreads() {
    Project->Add(Action);
    Set(u"PollInterval", u"0");
    // Plays the script: it fills the Fail parameter where the script has one, and reports failure
    // only for the text broken.
    Context->OnExecuteScript = [this](TPMAction& action, const Text& name, Variant&) {
      auto* fail = action.GetScriptByName(name)->GetParams().GetParamByName(u"Fail");
      if (fail) fail->Value = FailsByScript;
      return action.GetScriptByName(name)->GetScript() != u"broken";
    };
  }
  void Set(TextView name, const Text& value) {
    Action->GetClass().PropertyNamed(name).SetText(*Action, value);
  }
  // Runs the action, and returns its messages without those of its progress.
  std::vector<Text> Run() {
    Succeeded = Context->Run(*Action);
    auto lines = Context->TakeLines();
    // Progress lines such as 0% Waiting... vary with the number of tests, so they are dropped
    // before the comparison.
    std::erase_if(lines, [](const Text& line) { return Pos(u"% ", line) > 0; });
    return lines;
  }

  Ref<TTestProject> Project = Make<TTestProject>();
  Ref<TRecordingContext> Context = Make<TRecordingContext>();
  Ref<TWaitForTestAction> Action = Make<TWaitForTestAction>();
  // A Variant, so that a test can also supply something that is not a boolean.
  Variant FailsByScript = true;
  bool Succeeded = false;
};

TEST_F(WaitThreads, GoOnWhenTheConditionHolds) {
  Action->TestsToGo = 2;
  EXPECT_THAT(Run(), ElementsAre(u"I Continuing after 0 seconds"));
  EXPECT_TRUE(Succeeded && Action->IsFinalized && !Action->GetTimedOut());

  // The condition holds at once, but a failing OnSucceeded script still makes the whole action
  // fail.
  SetScript(*Action, u"OnSucceeded", u"broken");
  Action->TestsToGo = 0;
  EXPECT_THAT(Run(), Contains(Starts(u"E A script error occured executing OnSucceeded")));
  EXPECT_FALSE(Succeeded);

  Action->Fault = u"no server";
  EXPECT_THAT(Run(), ElementsAre(u"E no server"));
}

TEST_F(WaitThreads, FailOrPassOverTheirChildrenWhenTheTimeIsUp) {
  auto child = Make<TWorkAction>();
  Project->Add(child);
  child->SetParent(Action);
  Set(u"EnableTimeout", u"True");
  Set(u"Timeout", u"0");
  Action->TestsToGo = -1;
  EXPECT_THAT(Run(), ElementsAre(u"I Timed out after 0 seconds.", u"E (Failing.)"));
  EXPECT_FALSE(Succeeded);

  SetScript(*Action, u"OnTimedOut", u"decides");
  // The script turns the failure off. The action then succeeds although it timed out, but its
  // child is passed over, so no next action is found.
  FailsByScript = false;
  EXPECT_THAT(Run(), ElementsAre(u"I Timed out after 0 seconds.", u"I (Skipping child actions.)"));
  EXPECT_TRUE(Succeeded && Action->GetTimedOut());
  EXPECT_EQ(Action->GetNextAction(*Action), nullptr);

  FailsByScript = u"perhaps";
  EXPECT_THAT(Run(), Contains(u"E Fail parameter must be set to a boolean value"));
}

TEST_F(WaitThreads, EndAtOnceWhenStopped) {
  // With a pause of a second between tests, 0 seconds can be reported only if the stop cuts that
  // pause short.
  Set(u"PollInterval", u"1000");
  Action->TestsToGo = -1;
  Context->OnLine = [&](const Text& line) {
    if (line == u"0% Waiting...") Action->StopSignalled();
  };
  EXPECT_THAT(Run(), Contains(u"I Stopped after 0 seconds"));
  EXPECT_FALSE(Succeeded);
}

}  // namespace
