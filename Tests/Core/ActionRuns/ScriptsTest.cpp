/*
 * Tests how the scripts of an action are run: the pool of script engines, the condition and the
 * before and after scripts, interruption from another thread, and the lookup of default scripts in
 * an XML file. The fixture joins a recording context to a script runner, so a script request made
 * through the context ends in the same runner that the tests call directly. Most tests set the
 * text of a script, call the runner, and compare the returned flags with the lines that the
 * context recorded.
 */
#include "Core/Actions/DefaultActionScripts.h"
#include "Core/BuiltInActions/Misc/CommentAction.h"
#include "Core/Options/RegisterOptionTypes.h"
#include "Core/Scripting/ActionScriptRunner.h"
#include "Core/Scripting/RegisterScriptingTypes.h"
#include "TestProject.h"

#include <thread>

using namespace Orvane;
using testing::ElementsAre;

namespace {

void RegisterScripts() {
  // The comma expression in a static initialiser runs both registrations once per process, however
  // many tests call this.
  static const bool once = (RegisterOptionTypes(), RegisterScriptingTypes(), true);
  (void)once;
}

// Gives the JavaScript engine another name, so that the provider can be tested with several
// languages and with caching on or off.
TScriptLanguage Language(const Text& name, bool canBeCached = true) {
  TScriptLanguage language = JavaScriptLanguage();
  language.Name = name;
  language.CanBeCached = canBeCached;
  return language;
}

TEST(ScriptEngines, AreKeptForTheNextScript) {
  RegisterScripts();
  TPMScriptEngineProvider provider;
  provider.RegisterScriptEngine(Language(u"Tiny"));
  provider.RegisterScriptEngine(Language(u"Other"));
  provider.RegisterScriptEngine(Language(u"Fresh", false));
  // Names are matched without regard to case, so this repeats Tiny: the list below still has three
  // entries, and Tiny stays cacheable despite the false here.
  provider.RegisterScriptEngine(Language(u"TINY", false));  // the first counts
  EXPECT_THAT(provider.GetLanguages(), ElementsAre(u"Tiny", u"Other", u"Fresh"));
  EXPECT_EQ(ErrorOf([&] { provider.GetScriptEngine(u"Latin"); }),
            u"No script engine registered for language : Latin");

  std::vector<Ref<TPMScriptEngine>> engines;
  // No engine is released until all five are taken, so the provider can't hand out one of them
  // twice.
  for (int i = 0; i < 5; i++) engines.push_back(provider.GetScriptEngine(u"tiny"));
  for (auto& engine : engines) provider.ReleaseScriptEngine(engine);
  EXPECT_EQ(engines[4]->GetRefCount(), 1);  // four are enough
  // With true, the call must not take the kept engine that was released first. The next call,
  // without it, gets exactly that one.
  EXPECT_NE(provider.GetScriptEngine(u"Tiny", true), engines[0]);
  EXPECT_EQ(provider.GetScriptEngine(u"TINY"), engines[0]);
  // Kept engines belong to their language: none of those released for Tiny may answer a request
  // for Other.
  auto other = provider.GetScriptEngine(u"Other");
  EXPECT_EQ(std::ranges::count(engines, other), 0);

  engines.clear();
  auto fresh = provider.GetScriptEngine(u"Fresh");
  provider.ReleaseScriptEngine(fresh);
  // Only the local reference is left, because a language with CanBeCached off has its engines
  // dropped on release.
  EXPECT_EQ(fresh->GetRefCount(), 1);
}

class ActionScriptRuns : public testing::Test {
protected:
  ActionScriptRuns() {
    RegisterScripts();
    Context->OnExecuteScript = [this](TPMAction& action, const Text& name, Variant& result) {
      return Scripts.ExecuteScript(action, name, result);
    };
    Project->Add(Action);
    // The tests call the runner without running the action, so it is started here to give it the
    // context that records its messages.
    Action->StartAction(Context);
  }

  // Declared first and so destroyed last, after the fixture has let go of the context whose
  // callback uses it.
  TActionScriptRunner Scripts;
  Ref<TTestProject> Project = Make<TTestProject>();
  Ref<TRecordingContext> Context = Make<TRecordingContext>();
  Ref<TWorkAction> Action = Make<TWorkAction>();
};

TEST_F(ActionScriptRuns, AConditionSkipsTheAction) {
  bool skip = false;
  EXPECT_TRUE(Scripts.CheckCondition(*Action, skip));
  // White space alone counts as no condition: the check succeeds, skip stays false, and nothing is
  // logged.
  SetScript(*Action, u"Condition", u" \r\n");
  EXPECT_TRUE(Scripts.CheckCondition(*Action, skip));
  EXPECT_FALSE(skip);
  EXPECT_THAT(Context->TakeLines(), ElementsAre());

  SetScript(*Action, u"Condition", u"false");
  // The return value tells whether the condition could be evaluated, and skip holds the verdict. A
  // condition of false therefore gives true for both.
  EXPECT_TRUE(Scripts.CheckCondition(*Action, skip));
  EXPECT_TRUE(skip);
  EXPECT_THAT(Context->TakeLines(),
              ElementsAre(u"{I Execute Condition (JavaScript)", u"I Condition : false",
                          u"I Action Skipped because Condition evaluated to False", u"}I"));

  // An undefined name raises an error in JavaScript, so there is no verdict and the check itself
  // fails. The log group then closes with }E instead of }I.
  SetScript(*Action, u"Condition", u"perhaps");
  EXPECT_FALSE(Scripts.CheckCondition(*Action, skip));
  auto lines = Context->TakeLines();
  EXPECT_THAT(lines[2], Starts(u"E Error In Execute Condition (JavaScript) Work : "));
  EXPECT_EQ(lines.back(), u"}E");
}

TEST_F(ActionScriptRuns, ChangeWhatTheRunnerDoes) {
  bool skip = false, result = true, goOn = true;
  SetScript(*Action, u"BeforeAction", u"SkipAction = true");
  EXPECT_TRUE(Scripts.DoBeforeScript(*Action, skip));
  EXPECT_TRUE(skip);
  // shared() comes from the global script text of TTestProject, so the echoed line proves that
  // action scripts can call it. Setting ActionResult to false is no script error: the runner
  // returns true, while result turns false and the status becomes bsError.
  SetScript(*Action, u"AfterAction", u"Action.Echo(shared());\nActionResult = false;");
  EXPECT_TRUE(Scripts.DoAfterScript(*Action, result, goOn));
  EXPECT_FALSE(result);
  EXPECT_TRUE(goOn);
  EXPECT_EQ(Action->GetActionStatus(), TPMActionStatus::bsError);
  EXPECT_THAT(Context->TakeLines(), ElementsAre(u"I of all"));
}

TEST_F(ActionScriptRuns, FailuresAreErrorsOfTheAction) {
  bool skip = false, result = true, goOn = true;
  SetScript(*Action, u"BeforeAction", u"SkipAction = 'maybe'");  // no answer
  EXPECT_FALSE(Scripts.DoBeforeScript(*Action, skip));
  EXPECT_FALSE(skip);
  EXPECT_THAT(Context->TakeLines(),
              ElementsAre(Starts(u"E Error Executing Script : "),
                          u"E Error in BeforeScript : JavaScript, This Action did not execute."));

  // The leading line break puts the throw on the second line, which the message has to name as
  // Line: 2.
  SetScript(*Action, u"AfterAction", u"\nthrow 'out of luck'");
  EXPECT_FALSE(Scripts.DoAfterScript(*Action, result, goOn));
  EXPECT_FALSE(result);
  auto lines = Context->TakeLines();
  EXPECT_THAT(std::vector(lines.begin(), lines.begin() + 3),
              ElementsAre(u"E Error Executing script : AfterAction", u"E Error\r\nout of luck", u"E Line: 2"));

  // The script still holds its failing text, but the engine is looked up first, so the provider's
  // error is the first line logged.
  Action->GetScriptByName(u"BeforeAction")->SetScriptLanguage(u"Latin");
  EXPECT_FALSE(Scripts.DoBeforeScript(*Action, skip));
  EXPECT_EQ(Context->TakeLines().front(),
            u"E Error loading Script Engine : No script engine registered for language : Latin");
}

using ActionScriptThreads = ActionScriptRuns;
TEST_F(ActionScriptThreads, AScriptThatHangsCanBeInterrupted) {
  SetScript(*Action, u"BeforeAction", u"WScript.Echo('waiting'); while (true) {}");
  Event isWaiting(Event::Reset::Manual);
  // The echo of the script sets the event, so the interruption is sent only once the script is
  // really running.
  Context->OnLine = [&](const Text&) { isWaiting.Set(); };
  bool result = true;
  std::thread runner([&] {
    Variant unused;
    result = Action->ExecuteScript(u"BeforeAction", unused);
  });
  // EXPECT lets the test go on after a timeout. Returning here with the thread still joinable
  // would end the process, so the interruption and the join have to follow in any case.
  EXPECT_TRUE(isWaiting.Wait(10'000));
  ScriptEngineProvider().InterruptScriptOf(*Action);
  runner.join();
  EXPECT_FALSE(result);
  EXPECT_THAT(Context->TakeLines(), testing::Contains(u"E Script execution interrupted."));
}

TEST(CommentAction, HasNeitherWorkNorScripts) {
  DescribeClasses<TBuildScript>();
  auto comment = Make<TCommentAction>();
  EXPECT_FALSE(comment->GetIsRunable());
  auto script = Make<TBuildScript>();
  script->SetName(u"OnRetry");
  comment->AddChildObject(script);
  // The added script is the only one, so the comment action creates none of its own.
  EXPECT_EQ(comment->GetScriptCount(), 1);
  EXPECT_TRUE(Make<TRecordingContext>()->Run(*comment));
}

TEST(DefaultActionScripts, AreFoundByTheirPlace) {
  TemporaryFolder folder;
  // The VBScript entry comes first with the same type and name, so a search that ignored the
  // language would return vb. Only CDATA counts as script text, and the first of two scripts with
  // one name wins: the result is js, not plain or later.
  TPMDefaultActionScriptProvider provider(folder.File(u"scripts.xml", R"(<defaultscripts>
    <scripts language="VBScript"><action type="Standard"><script name="OnRetry"><![CDATA[vb]]></script></action></scripts>
    <scripts language="JavaScript"><action type="Standard">
      <script name="OnRetry">plain <![CDATA[js]]></script><script name="OnRetry"><![CDATA[later]]></script>
      <script name="Empty">plain</script>
    </action></scripts></defaultscripts>)"));
  EXPECT_EQ(provider.GetDefaultScript(u"JavaScript", u"Standard", u"OnRetry"), u"js");
  // This script exists but has no CDATA section, so it gives the same empty text as a place that
  // isn't in the file.
  EXPECT_EQ(provider.GetDefaultScript(u"JavaScript", u"Standard", u"Empty"), u"");
  EXPECT_EQ(provider.GetDefaultScript(u"JavaScript", u"Loop", u"OnRetry"), u"");
  // A name with quotes can't change the search.
  EXPECT_EQ(provider.GetDefaultScript(u"JavaScript\" or \"1\"=\"1", u"Standard", u"OnRetry"), u"");
  EXPECT_THAT(ErrorOf([&] { TPMDefaultActionScriptProvider(folder.File(u"missing")); }),
              Starts(u"Error loading DefaultActionScripts.xml : "));
}

}  // namespace
