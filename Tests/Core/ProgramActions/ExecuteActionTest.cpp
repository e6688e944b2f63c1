#include "Core/ActionRuns/TestProject.h"
#include "Core/Actions/ActionProcess.h"
#include "Core/Actions/ExecuteAction.h"
#include "Runtime/CommandLine.h"

using namespace Orvane;
using testing::Contains;
using testing::ElementsAre;

namespace {

// Runs a script of the shell.
class TShellAction : public TPMExecuteAbstractAction {
public:
  static void Describe(ClassBuilder<TShellAction>& c) { c.Base<TPMExecuteAbstractAction>().Title(u"Shell"); }
  explicit TShellAction(Text script = {}) : Script(std::move(script)) { ClassInfo::Of<TShellAction>(); }

  void Set(TextView property, TextView value) { GetClass().PropertyNamed(property).SetText(*this, value); }
  void SetFlags(bool wait, bool redirect, bool live) {
    FWaitForCompletion = wait;
    FRedirectOutput = redirect;
    FLiveOutput = live;
  }
  void SetInputFile(const Text& file) { FInputFile = file; }
  int32_t ProcessID() const { return FProcessID; }
  using TPMExecuteAbstractAction::CheckProcessCleanExit;

  Text Script, Executable = u"/bin/sh", StartingDir = u"/usr";
  std::vector<int32_t> Results;

protected:
  Text GetExecutable() override { return Executable; }
  TExpanded GetStartingDir(const TExpanded&) override { return TExpanded(StartingDir); }
  bool GetCommandLine(TCommandLine& commandLine) override {
    commandLine.AddArgument(u"-c", QuoteArgument(ExpandExpression(Script)), TQuoted::qtNone);
    return true;
  }
  void OnSuccess(int32_t result) override { Results.push_back(result); }
  void OnFailure(int32_t result) override {
    Results.push_back(result);
    TPMExecuteAbstractAction::OnFailure(result);
  }
};

std::vector<Text> LinesOf(TShellAction& action, bool expected) {
  auto context = Make<TRecordingContext>();
  EXPECT_EQ(context->Run(action), expected);
  return context->TakeLines();
}

}  // namespace

TEST(ExecuteActionThreads, TellWhatTheyRunAndWhatItWrites) {
  auto action = Make<TShellAction>(u"echo out; exit 3");
  EXPECT_THAT(LinesOf(*action, false),
              ElementsAre(u"{I Executing external process: /bin/sh", u"I Starting Directory: /usr",
                          u"I Parameters: -c \"echo out; exit 3\"", u"{I Output from /bin/sh", u"I out",
                          u"}E", u"E Action Failed\r\n/bin/sh returned : 3", u"}E"));
  EXPECT_THAT(action->Results, ElementsAre(3));

  action = Make<TShellAction>(u"echo a; echo b");
  action->SetFlags(true, true, false);
  action->SetLogProcessParameters(false);
  EXPECT_THAT(LinesOf(*action, true), ElementsAre(u"{I Executing external process: /bin/sh",
                                                  u"{I Output from /bin/sh", u"I a\r\nb\r\n", u"}I", u"}I"));
  EXPECT_THAT(LinesOf(*Make<TShellAction>(u"echo trouble >&2"), true), Contains(u"E trouble"));
}

// Cut only where lines end.
TEST(ExecuteActionThreads, LogALargeOutputInParts) {
  auto action = Make<TShellAction>(u"seq 30000");
  action->SetFlags(true, true, false);
  action->SetLogProcessParameters(false);
  Text expected;
  for (int i = 1; i <= 30000; i++) expected.append(IntToText(i)).append(CrLf);
  std::vector<Text> parts;
  for (const Text& line : LinesOf(*action, true))
    if (line.starts_with(u"I ")) parts.push_back(line.substr(2));
  EXPECT_GT(parts.size(), 1u);
  EXPECT_EQ(Join(parts, CrLf), expected);
}

TEST(ExecuteActionThreads, GiveTheProgramItsSurroundings) {
  TemporaryFolder folder;
  auto project = Make<TTestProject>();
  project->Define(u"Where", folder.Path());
  auto action = Make<TShellAction>(u"echo $A $B `cat`");
  project->Add(action);
  action->Set(u"EnvironmentVariables", u"A=%Where%\r\nnothing\r\nB=b=b");
  action->SetInputFile(u"%Where%/input");
  EXPECT_THAT(LinesOf(*action, false), ElementsAre(u"E Input file doesn't exist: " + folder.File(u"input")));
  folder.File(u"input", "read\n");
  EXPECT_THAT(LinesOf(*action, true), Contains(Concat({u"I ", folder.Path(), u" b=b read"})));
}

TEST(ExecuteActionThreads, SayWhyNothingRan) {
  auto messagesWith = [](auto change) {
    auto action = Make<TShellAction>();
    change(*action);
    auto lines = LinesOf(*action, false);
    return std::pair(lines.empty() ? Text() : lines[0], action->Results);
  };
  using Results = std::vector<int32_t>;
  EXPECT_EQ(messagesWith([](auto& action) { action.Executable = u""; }),
            std::pair(Text(u"E Target executable not specified."), Results{}));
  EXPECT_EQ(messagesWith([](auto& action) { action.Executable = u"none/tool"; }),
            std::pair(Text(u"E Exe : none/tool - does not exist!"), Results{}));
  EXPECT_EQ(messagesWith([](auto& action) { action.StartingDir = u"/none"; }),
            std::pair(Text(u"E Error: The specified starting directory does not exist: /none"), Results{}));
  EXPECT_EQ(messagesWith([](auto& action) { action.Executable = u"%none%"; }).second, Results{});

  auto action = Make<TShellAction>();
  action->Executable = u"no-such-tool";
  action->SetLogProcessParameters(false);
  EXPECT_THAT(LinesOf(*action, false),
              ElementsAre(u"{I Executing external process: no-such-tool", u"{I Output from no-such-tool",
                          u"}E",
                          u"E Failed to execute program. Error : Cannot start program \"no-such-tool\": No such "
                          u"file or directory",
                          u"}E"));
  EXPECT_THAT(action->Results, ElementsAre(-999));
}

TEST(ExecuteActionThreads, ExtraParametersStandAroundTheOthersAndHideTheirSecrets) {
  auto project = Make<TTestProject>();
  project->Define(u"Secret", u"hunter2", TVariableType::btPassword);
  auto action = Make<TShellAction>(u"echo \"$0\"");
  project->Add(action);
  action->Set(u"ExtraCmdLineParamsAtStart", u"-u -f");
  action->Set(u"ExtraCmdLineParamsAtEnd", u"--password=%Secret%");
  auto lines = LinesOf(*action, true);
  EXPECT_EQ(action->LastCommandLine(), u"-u -f -c \"echo \\\"$0\\\"\" --password=hunter2");
  EXPECT_EQ(lines[2].find(u"hunter2"), Text::npos);
  EXPECT_THAT(lines[2], Starts(u"I Parameters: -u -f -c \"echo \\\"$0\\\"\" --password=*"));
  EXPECT_EQ(lines[4], u"I --password=hunter2");  // the program itself tells
}

TEST(ExecuteActionThreads, AScriptHasTheLastWord) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TShellAction>(u"exit 1");
  SetScript(*action, u"OnInterpretResult", u"turn it round");
  context->OnExecuteScript = [](TPMAction& running, const Text& name, Variant&) {
    auto* result = running.GetScriptByName(name)->GetParams().GetParamByName(u"ActionResult");
    result->Value = !result->Value.ToBool();
    return true;
  };
  EXPECT_TRUE(context->Run(*action));
  EXPECT_THAT(action->Results, ElementsAre(1));

  context->TakeLines();
  context->OnExecuteScript = [](TPMAction&, const Text&, Variant&) -> bool { throw Exception(u"no result"); };
  action->Script = u"exit 0";
  EXPECT_FALSE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), Contains(u"E Error in OnInterpretResult : no result"));
}

TEST(ExecuteActionThreads, EndWithTheActionOrWithItsTime) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TShellAction>(u"echo ready; sleep 600");
  context->OnLine = [&](const Text& line) {
    if (line == u"I ready") action->TerminateAction();
  };
  EXPECT_FALSE(context->Run(*action));
  EXPECT_THAT(context->TakeLines(), Contains(u"E Process was terminated."));
  EXPECT_THAT(action->Results, ElementsAre(TPMProcess::Terminated));
  EXPECT_FALSE(action->GetTimedOut());

  action = Make<TShellAction>(u"exit 4");
  action->SetFlags(false, true, true);
  EXPECT_FALSE(context->Run(*action));
  EXPECT_NE(action->ProcessID(), 0);
  EXPECT_THAT(action->Results, ElementsAre(TPMProcess::StillActive));
}

TEST(ExecuteActionThreads, SayThatTheTimeWasWhatEndedAProgram) {
  auto process = Make<TPMProcess>();
  process->SetExecutable(u"sleep");
  process->SetParams(u"600");
  process->SetTimeout(1);
  EXPECT_EQ(process->Execute(), TPMProcess::Terminated);
  auto action = Make<TShellAction>();
  action->SetEnableTimeout(true);
  Text message;
  EXPECT_FALSE(action->CheckProcessCleanExit(*process, message));
  EXPECT_EQ(message, u"Execution timed out after 2 minutes. Process was terminated.");
}

TEST(ExecuteActionThreads, EndProgramsOfOtherActions) {
  struct TSleeper : TPMAction {
    bool Execute() override {
      auto process = Make<TPMProcess>();
      process->SetExecutable(u"sh");
      process->SetParams(u"-c \"echo ready; sleep 600\"");
      ExitCode = RunForAction(*this, *process, [this](const Text&, bool) {
        if (GetCanTerminate()) TerminateAction();
      });
      return true;
    }
    int32_t ExitCode = 0;
  };
  auto action = Make<TSleeper>();
  Make<TRecordingContext>()->Run(*action);
  EXPECT_EQ(action->ExitCode, TPMProcess::Terminated);
  EXPECT_FALSE(action->GetCanTerminate());
}

TEST(ExecuteAction, ShowsItsOwnScriptBetweenThoseOfAllActions) {
  auto action = Make<TShellAction>();
  std::vector<Text> names;
  for (int i = 0; i < action->GetScriptCount(); i++) names.push_back(action->GetScript(i)->GetName());
  EXPECT_THAT(names, ElementsAre(u"Condition", u"BeforeAction", u"OnInterpretResult", u"AfterAction",
                                 u"OnStatusMessage", u"OnRetry"));
}

TEST(MultiExecAction, GivesEachProgramWhatIsLeftOfTheTime) {
  struct TTwoPrograms : TShellAction {
    using TPMMultiExecAction::NewActionProcess;
  };
  auto action = Make<TTwoPrograms>();
  auto timeout = [&](uint32_t minutes) {
    action->SetTimeoutLength(minutes);
    action->TPMMultiExecAction::Execute();
    return action->NewActionProcess()->GetTimeout();
  };
  EXPECT_EQ(timeout(2), 0);  // not enabled
  action->SetEnableTimeout(true);
  EXPECT_EQ(timeout(0), 0);
  EXPECT_NEAR(double(timeout(100'000)), 6e9, 10'000);  // more than 32 bits hold
}
