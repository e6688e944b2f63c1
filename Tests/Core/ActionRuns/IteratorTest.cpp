/*
 * Tests loops by the trace they leave. TCountLoop supplies the items, and each step appends the
 * current values of `i` and `j` to the variable `Trace`, so that `11 12 21 22 ` shows both the
 * number and the order of the passes. TraceOf empties the variable, runs the children of `Root`
 * and returns what they wrote, so a test can run the same loops several times.
 */
#include "Core/Actions/BaseIterator.h"
#include "TestProject.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Counts to a number, which it knows beforehand or finds out.
class TCountLoop : public TPMBaseIterator {
public:
  static void Describe(ClassBuilder<TCountLoop>& c) { c.Base<TPMBaseIterator>().Title(u"Count"); }
  explicit TCountLoop(int count, bool knowsCount = true) : Count(count), KnowsCount(knowsCount) {
    ClassInfo::Of<TCountLoop>();
    SetPMVariable(u"i");
  }
  bool BeforeFirstIteration() override {
    if (KnowsCount) SetIterationCount(Count);
    return true;
  }
  // Iterations count from 1, so with a count of 3 the loop ends when the current one is 4. Without
  // a known count the request to leave the loop has to be checked here as well.
  bool NoMoreIterations() override {
    return KnowsCount ? TPMBaseIterator::NoMoreIterations()
                      : GetExitLoopCalled() || GetCurrentIteration() > Count;
  }
  Variant GetCurrentValue() override { return GetCurrentIteration(); }

  int Count;
  bool KnowsCount;
};

class Iterators : public testing::Test {
protected:
  Iterators() {
    for (TextView name : {u"i", u"j", u"Trace"}) Project->Define(Text(name), u"");
    Project->Add(Root);
  }
  template <class Action> Ref<Action> AddTo(TPMAction& parent, Ref<Action> action) {
    Project->Add(action);
    action->SetParent(&parent);
    return action;
  }
  // Writes down the values of the loop variables.
  Ref<TWorkAction> AddStep(TPMAction& parent, std::function<void(TWorkAction&)> more = {}) {
    auto step = Make<TWorkAction>([more](TWorkAction& self) {
      // With `11 ` in Trace, 1 in `i` and 2 in `j` this stores `11 12 `. A variable that is still
      // empty adds nothing, so a single loop gives `1 2 3 `.
      self.SetVariable(u"Trace", self.ExpandExpression(u"%Trace%%i%%j% "));
      if (more) more(self);
      return true;
    });
    return AddTo(parent, step);
  }
  Text TraceOf(bool succeeds = true) {
    Project->Variables->SetVariableValue(u"Trace", u"");
    EXPECT_EQ(Context->RunChildren(*Root), succeeds);
    return Project->ValueOf(u"Trace");
  }

  Ref<TTestProject> Project = Make<TTestProject>();
  Ref<TRecordingContext> Context = Make<TRecordingContext>();
  Ref<TWorkAction> Root = Make<TWorkAction>();
};

TEST_F(Iterators, RunTheirChildrenForEachItem) {
  for (bool knowsCount : {true, false}) {
    // The loop of the round before would otherwise run again and add to the trace.
    Root->RemoveChildren();
    auto loop = AddTo(*Root, Make<TCountLoop>(3, knowsCount));
    AddStep(*loop);
    EXPECT_EQ(TraceOf(), u"1 2 3 ");
    EXPECT_EQ(loop->GetStatusText(), u"Completed x 3");
    // One more than the passes made, as the loop moves on before it finds that there is nothing
    // left.
    EXPECT_EQ(loop->GetCurrentIteration(), 4);
    EXPECT_EQ(TraceOf(), u"1 2 3 ");  // a second run of the loop begins anew
    EXPECT_THAT(Context->TakeLines(), Contains(u"I Variable i set to 3"));
  }
}

TEST_F(Iterators, WithinOneAnother) {
  auto outer = AddTo(*Root, Make<TCountLoop>(2));
  auto inner = AddTo(*outer, Make<TCountLoop>(2));
  inner->SetPMVariable(u"j");
  AddStep(*inner);
  AddTo(*outer, Make<TCountLoop>(5))->SetPMVariable(u"j");  // has no children
  EXPECT_EQ(TraceOf(), u"11 12 21 22 ");
  // The inner loop leaves 2 in `j`. The loop without children then sets its first value, 1, and
  // doesn't go on to 5.
  EXPECT_EQ(Project->ValueOf(u"j"), u"1");
}

TEST_F(Iterators, EndEarlyOnRequest) {
  auto loop = AddTo(*Root, Make<TCountLoop>(5));
  AddStep(*loop, [&](TWorkAction& self) {
    // The request comes during the second pass, which still counts. It must not last into the next
    // run, which makes two passes again.
    if (self.GetVariableAsString(u"i") == u"2") loop->ExitLoop();
  });
  EXPECT_EQ(TraceOf(), u"1 2 ");
  EXPECT_EQ(loop->GetStatusText(), u"Completed x 2");
  EXPECT_EQ(TraceOf(), u"1 2 ");
}

TEST_F(Iterators, SayWhyTheyDontBegin) {
  auto loop = AddTo(*Root, Make<TCountLoop>(0));
  loop->SetMaxRetryAttempts(1);
  loop->SetRetryPauseInterval(0);
  auto expectFailure = [&](const Text& message) {
    EXPECT_EQ(TraceOf(false), u"");
    // The second try begins anew too.
    EXPECT_THAT(Context->TakeLines(), ElementsAre(message, u"W Retrying action (1 of 1)...", message));
  };
  AddStep(*loop);
  // No items are no failure unless the loop is told so, as it is below.
  EXPECT_EQ(TraceOf(), u"");
  EXPECT_EQ(loop->GetStatusText(), u"Completed x 0");
  Context->TakeLines();

  loop->SetFailIfNoIterations(true);
  expectFailure(u"E Failing because there are no iterations to perform.");
  // Now there are items, so the missing variable is the only reason left to fail.
  loop->Count = 2;
  loop->SetPMVariable(u"");
  expectFailure(u"E No variable has been set for the iterator.");
  loop->SetPMVariable(u"k");
  expectFailure(u"E Iterator variable k has not been defined.");
}

TEST_F(Iterators, AFailingScriptFailsTheLoop) {
  auto loop = AddTo(*Root, Make<TCountLoop>(3));
  AddStep(*loop);
  SetScript(*loop, u"OnBeforeEachIteration", u"fails in the second pass");
  Context->OnExecuteScript = [](TPMAction& action, const Text& name, Variant&) {
    // True for the first pass and false for the second, which therefore ends before its step runs.
    return action.GetScriptByName(name)->GetParams().GetParamByName(u"Iteration")->Value.ToInt() < 2;
  };
  // Lets the run go on to the step behind the loop, which shows the value that was left in `i`.
  loop->SetIgnoreFailure(true);
  AddStep(*Root);
  EXPECT_EQ(TraceOf(), u"1 2 ");  // the last is that of the step behind the loop
  auto lines = Context->TakeLines();
  EXPECT_THAT(lines, Contains(u"E Iterator stopped after 2 iterations"));
  EXPECT_EQ(lines.back(), u"E Script error : ");

  Context->OnExecuteScript = [](TPMAction&, const Text&, Variant&) { return true; };
  // Three passes, then the step behind the loop, which still finds 3 in `i`.
  EXPECT_EQ(TraceOf(), u"1 2 3 3 ");
}

// The variable is of the password type, so the line about its new value shows asterisks in place
// of the 1.
TEST_F(Iterators, HideTheValueOfAPassword) {
  Project->Define(u"Pin", u"", TVariableType::btPassword);
  auto loop = AddTo(*Root, Make<TCountLoop>(1));
  loop->SetPMVariable(u"Pin");
  TraceOf();
  EXPECT_THAT(Context->TakeLines(), ElementsAre(u"I Variable Pin set to *****"));
}

TEST(IteratorStatus, FitsIntoATree) {
  EXPECT_EQ(GetIteratorStatusText(false, 3, 10), u"Iteration 3 of 10");
  EXPECT_EQ(GetIteratorStatusText(false, 12, 1000), u"12/1000");
  EXPECT_EQ(GetIteratorStatusText(false, 12, -1), u"Iteration 12");
  // The current iteration is 4 once three passes are done; -1 above stands for an unknown count.
  EXPECT_EQ(GetIteratorStatusText(true, 4, 3), u"Completed x 3");
}

}  // namespace
