/*
 * Drives calls from target to target: the order of dependencies, circles and missing targets,
 * parameters in and out, recursion, and branches on several threads. A test writes its targets as
 * lines of text, runs them in one project and compares what was said or logged. Targets,
 * dependencies and variables stay in the project, so later steps of a test build on the earlier
 * ones. Branches run on threads of their own, with steppers that hang on a shared one, so that one
 * command reaches them all.
 */
#include "SteppingSupport.h"

#include <thread>

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

class CallThreads : public TSteppingTest {
protected:
  // All the names must belong to targets that exist already. The link is kept by target ID, so
  // writing a target's lines anew, as is done below with C, leaves its links in place.
  void DependsOn(const Text& name, const std::vector<Text>& others, bool resets = false,
                 bool isEnabled = true) {
    auto& targets = *Project->GetActionLists();
    for (auto& other : others)
      targets.GetListByName(name)->GetDependencies()->Add(targets.GetListByName(other)->GetTargetID(),
                                                          nullptr, resets, isEnabled);
  }
  Ref<TTargetParameter> Parameter(const Text& target, const Text& name, TTargetParamType type,
                                  const Text& value = {}) {
    auto parameter = Project->GetActionLists()->GetListByName(target)->GetParameters()->AddNewParameter(name);
    parameter->SetParamType(type);
    parameter->SetDefaultValue(value);
    return parameter;
  }
};

TEST_F(CallThreads, ATargetRunsAfterThoseThatItDependsOn) {
  for (TextView name : {u"A", u"B", u"C", u"D"}) Target(Text(name), Concat({u"say ", name}));
  DependsOn(u"B", {u"C"});
  DependsOn(u"A", {u"B", u"C"});
  // A needs B and C, and B needs C. C runs for B first and is then skipped for A, which gives C B
  // A rather than C B C A.
  EXPECT_EQ(Said(u"call A"), u"C B A");
  EXPECT_THAT(Run(),
              testing::IsSupersetOf({u"I Running Dependencies For [A]", u"I 1. C", u"I 2. B", u"I 3. C",
                                     u"W Skipping Target [C]. It has already run in this call chain."}));
  // For the second call C still counts as done, but B is named by the call itself and so runs
  // again.
  EXPECT_EQ(Said(u"call A\ncall B"), u"C B A B");  // a call of its own always runs

  DependsOn(u"D", {u"C"});
  DependsOn(u"A", {u"D"}, true);  // it must have what it needs anew
  // The resetting link to D makes D's own needs count as not yet run: C B come for B, then C D for
  // D, and A is last.
  EXPECT_EQ(Said(u"call A"), u"C B C D A");
  DependsOn(u"Default", {u"A"}, false, false);
  EXPECT_EQ(Said(u"say z"), u"z");

  Target(u"C", u"fail C");
  EXPECT_EQ(Said(u"call A"), u"C !");
  // This closes the circle A, B, C, A. The called A then runs without its dependencies, so the
  // failing C is not reached and the run succeeds.
  DependsOn(u"C", {u"A"});
  EXPECT_THAT(Run(u"call A"), testing::IsSupersetOf(
                                   {u"W Circular reference found in Target [A]",
                                    u"W Item [A] and [B] reference each other. It runs without the targets "
                                    u"that it depends on."}));
  EXPECT_TRUE(Runner.GetRunResult());
  DependsOn(u"Default", {u"A"});
  EXPECT_THAT(Run(u"say alone"), Contains(u"T Circular reference found in Target [Default]"));
}

TEST_F(CallThreads, WhatHasFailedOrWasNotReachedRunsForWhoeverNeedsItNext) {
  Target(u"Fetch", u"say fetched");
  Target(u"Compile", u"once broken\nsay compiled");
  Target(u"Link", u"say linked");
  Target(u"Package", u"say packed");
  DependsOn(u"Link", {u"Fetch", u"Compile"});
  DependsOn(u"Package", {u"Link"});
  // In the first call Fetch succeeds, Compile fails and Link is not reached. The second call
  // therefore leaves out Fetch but runs Compile, Link and Package.
  EXPECT_EQ(Said(u"try\n  call Package\ncatch\n  say again\nend\ncall Package"),
            u"fetched broken again compiled linked packed");
}

TEST_F(CallThreads, ADisabledDependencyClosesNoCircle) {
  for (TextView name : {u"A", u"B"}) Target(Text(name), Concat({u"say ", name}));
  DependsOn(u"A", {u"B"});
  DependsOn(u"B", {u"A"}, false, false);
  EXPECT_EQ(Said(u"call A"), u"B A");
}

TEST_F(CallThreads, ATargetDoesNotRunWithoutWhatItNeeds) {
  // No target has this ID. Within a call that is an ordinary error, which a try block can catch;
  // for the default target, further down, it fails the whole run.
  Target(u"A", u"say never")->GetDependencies()->Add(u"{nowhere}");
  EXPECT_THAT(Run(u"try\n  call A\ncatch\n  say caught\nend"),
              testing::IsSupersetOf({u"E Target [A] can't run: Target [{nowhere}] not found in Target "
                                     u"Collection provided",
                                     u"D caught"}));
  EXPECT_TRUE(Runner.GetRunResult());

  DependsOn(u"Default", {u"A"});
  EXPECT_THAT(Run(u"say never"), Contains(u"T Target [Default] can't run: Target [{nowhere}] not found in "
                                          u"Target Collection provided"));
  EXPECT_FALSE(Runner.GetRunResult());
}

TEST_F(CallThreads, ParametersGoInAndOut) {
  Define(u"Name", u"x");
  Define(u"Result");
  Define(u"Secret");
  Project->GetVariables()->GetVariable(u"Secret")->SetVariableType(TVariableType::btPassword);
  Project->GetVariables()->GetVariable(u"Secret")->SetAsString(u"hidden");
  Target(u"Called", u"say %Text%-%Count%-%Flag%-%Kept%\nset Text out");
  Parameter(u"Called", u"Text", TTargetParamType::paString, u"default");
  Parameter(u"Called", u"Count", TTargetParamType::paInteger);
  Parameter(u"Called", u"Flag", TTargetParamType::paBoolean, u"true");
  Parameter(u"Called", u"Kept", TTargetParamType::paString, u"%Name%y");
  // An integer without a default reads as 0, the boolean as True, and the default of Kept is
  // expanded with Name, x, to xy.
  EXPECT_EQ(Said(u"call Called"), u"default-0-True-xy");
  // The signs @@-^-@@ arrive as a line break. An empty value turns Flag to False but leaves Kept
  // at its default. After the call, the value that the target gave to Text goes to Result.
  EXPECT_EQ(Said(u"call Called Text=%Name%@@-^-@@z>Result Count=7 Flag= Kept="), u"x\r\nz-7-False-xy");
  EXPECT_EQ(ValueOf(u"Result"), u"out");
  // Parameter names match whatever their case, so text sets Text. An unknown name brings a warning
  // and the call goes on.
  const auto lines = Run(u"call Called text=b Txt=c Resutl=>Result");
  EXPECT_THAT(lines, Contains(u"D b-0-True-xy"));
  EXPECT_THAT(lines, testing::IsSupersetOf({u"W Target [Called] has no parameter [Txt]",
                                            u"W Target [Called] has no parameter [Resutl]"}));

  // The value comes from a password variable, so it must be masked wherever it shows up: in what
  // the target says, in the parameter's line and in the out variable's line.
  EXPECT_THAT(Run(u"call Called Text=%Secret%>Secret"),
              testing::IsSupersetOf({u"D *****-0-True-xy", u"I Parameter: [Text] = [*****]",
                                     u"S Out variable [Secret] was set to [*****]."}));
  // The text many is no integer, so the call fails before the target says anything, and the action
  // after it does not run.
  EXPECT_THAT(Run(u"call Called Count=many\nsay never"),
              testing::AllOf(Contains(testing::Truly([](const Text& line) {
                               return line.starts_with(u"E Error : Setting Parameter [Count] - [");
                             })),
                             Contains(u"build failed"), Contains(u"D never").Times(0)));
  EXPECT_THAT(Run(u"call Called Text=a>Nowhere"),
              Contains(u"E Unable to set out variable [Nowhere]. [Nowhere] does not exist in "
                       u"[TargetParameters] namespace."));
  EXPECT_FALSE(Runner.GetRunResult());
}

TEST_F(CallThreads, ParametersFollowThoseThatTheyAreMadeOf) {
  Target(u"Called", u"say %Folder%");
  Parameter(u"Called", u"Folder", TTargetParamType::paString, u"build/%Version%");
  Parameter(u"Called", u"Version", TTargetParamType::paString, u"1.0");
  // Folder's default is expanded with the values of the same call, so Version=2.0 gives build/2.0.
  // The next call is back at 1.0, as values do not outlive their call, and a Folder that is passed
  // wins over the default.
  EXPECT_EQ(Said(u"call Called Version=2.0\ncall Called\ncall Called Version=3.0 Folder=own"),
            u"build/2.0 build/1.0 own");
}

TEST_F(CallThreads, ATargetMayCallItself) {
  Target(u"Down", u"say in%N%\ncall %Next% N=%N%x Next=Leaf\nsay out%N%");
  Target(u"Leaf", u"say leaf");
  for (TextView name : {u"N", u"Next"}) Parameter(u"Down", Text(name), TTargetParamType::paString);
  // The outer call has N=a and calls Down with N=ax and Next=Leaf; that one calls Leaf. On the way
  // back each level still sees its own N: first outax, then outa.
  EXPECT_EQ(Said(u"call Down N=a Next=Down"), u"ina inax leaf outax outa");

  Target(u"Down", u"call Down");
  auto lines = Run(u"call Down");
  // A target that calls itself without end is cut off after 101 starts. The error is told once,
  // although every level above it fails too.
  EXPECT_THAT(lines, Contains(u"[Down").Times(101));
  EXPECT_THAT(lines, Contains(u"T Error: Call stack limit has been reached!").Times(1));
  EXPECT_FALSE(Runner.GetRunResult());
}

// Runs its children beside each other, as far as a test needs it.
class TBranches {
public:
  TBranches(const TRunSettings& run, const std::vector<Ref<TTarget>>& targets) {
    // The lambda copies the settings and the target's reference, as the thread may outlive the
    // constructor's arguments. Each branch has a stepper of its own made from the shared one,
    // which is how a Stop sent to the shared one gets to it.
    for (auto& target : targets)
      FThreads.emplace_back([=, this] {
        TRunSettings settings = run;
        settings.Stepper = Make<TStepper>(run.Stepper);
        settings.IsAsync = true;
        auto result = Make<TTargetRunner>(settings, target)
                          ->Run(target->GetRootAction()->GetFirstExcutableChildAction());
        if (!result.Succeeded) Failures++;
      });
  }
  ~TBranches() {
    // Joining here keeps the object alive as long as its threads use it. A branch that does not
    // end would block this for good.
    for (auto& thread : FThreads) thread.join();
  }
  std::atomic<int> Failures = 0;

private:
  std::vector<std::thread> FThreads;
};

TEST_F(CallThreads, BranchesCallTargetsAtTheSameTime) {
  Define(u"E");
  Target(u"Called", u"loop 20\n  try\n    fail %N%\n  catch\n    say c\n  end");
  Parameter(u"Called", u"N", TTargetParamType::paString);
  std::vector<Ref<TTarget>> branches;
  for (int i = 0; i < 4; i++)
    branches.push_back(Target(u"Branch" + IntToText(i), u"call Called N=" + IntToText(i)));
  const TRunSettings run{.Application = Application, .Project = Project, .Stepper = Make<TStepper>()};
  // The temporary is destroyed at the end of this statement, which joins the threads, so all lines
  // are logged before the checks.
  TBranches(run, branches);
  // Four branches loop 20 times each, which makes 80 caught failures. Caught errors count in
  // PMERRORCOUNT as well, and none may be lost between threads.
  EXPECT_THAT(Application->Channel->TakeLines(), Contains(u"D c").Times(80));
  EXPECT_EQ(ValueOf(u"PMERRORCOUNT"), u"80");

  // A stop reaches all branches.
  for (auto& branch : branches) Target(branch->GetListName(), u"say a\nhang | retry=9");
  std::atomic<int> hanging = 0;
  Event allHang(Event::Reset::Manual);
  Application->Channel->OnLine = [&](const Text& line) {
    if (line == u"I hanging" && ++hanging == 4) allHang.Set();
  };
  TBranches stopped(run, branches);
  EXPECT_TRUE(allHang.Wait(60'000));
  // The stop must come before the actions are terminated: with retry=9 a terminated hang would
  // otherwise start again.
  run.Stepper->SendCommand(TSteppingCommand::Stop);
  for (auto& branch : branches)
    branch->ForEachAction([](TPMAction& action) {
      // A hanging action waits for its own signal without a time limit, so the stop alone does not
      // wake it. Without this the join at the end of the test would wait forever.
      if (action.GetIsRunning()) action.TerminateAction();
    });
}

}  // namespace
