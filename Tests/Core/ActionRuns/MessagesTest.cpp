/*
 * Tests what becomes of the messages an action sends on their way to the log. The first part looks
 * at groups, suppression, progress and scripts that change messages, with LinesOf making a fresh
 * action and context for each call. The second part is about output monitors, which look for a
 * text in the output and then change the tag of a line, drop it, fill a variable or decide about
 * the result. Its fixture keeps one action and one project for the whole test, and Add exchanges
 * the monitor between runs.
 */
#include "Core/Actions/MessageGroup.h"
#include "Core/Actions/Run/OutputMonitor.h"
#include "Core/Actions/Run/StatusMessage.h"
#include "TestProject.h"

using namespace Orvane;
using testing::ElementsAre;
using enum TStatusTag;

namespace {

// The result of the run is dropped, so the work itself has to check what isn't a line. `prepare`
// is called before the run, in time to set properties and scripts.
std::vector<Text> LinesOf(std::function<bool(TWorkAction&)> work,
                          const std::function<void(TWorkAction&, TRecordingContext&)>& prepare = {}) {
  auto context = Make<TRecordingContext>();
  auto action = Make<TWorkAction>(std::move(work));
  if (prepare) prepare(*action, *context);
  context->Run(*action);
  return context->TakeLines();
}

TEST(ActionMessages, AGroupClosesWithTheHeaviestTagInIt) {
  auto lines = LinesOf([](TWorkAction& self) {
    TMessageGroup outer(self, u"outer");
    {
      TMessageGroup inner(self, u"inner", TMessageGroupType::gtConsole);
      // Raises the closing tag of both groups, although they were opened as information, and the
      // later `done` doesn't lower it. The inner group closes at the end of its block, the outer
      // one when the work returns.
      self.LogWarning(u"careful");
      self.LogInfo(u"done");
    }
    EXPECT_TRUE(self.IsInMessageGroup());
    return true;
  });
  EXPECT_THAT(lines, ElementsAre(u"{I outer", u"{I inner", u"W careful", u"I done", u"}W", u"}W"));
}

// The lines of the group are held back as well, so nothing at all is logged, but the errors are
// still counted and collected.
TEST(ActionMessages, SuppressedErrorsStillCount) {
  auto lines = LinesOf(
      [](TWorkAction& self) {
    TMessageGroup group(self, u"group");
    self.LogError(u"first");
    self.LogError(u"second");
    EXPECT_EQ(self.GetErrorCount(), 2);
    EXPECT_EQ(self.GetErrors(), u"first\r\nsecond");
    return true;
      },
      [&](TWorkAction& self, auto&) { self.SetSuppressStatusMessages(true); });
  EXPECT_THAT(lines, ElementsAre());
}

// The second call repeats the first and is dropped, while the third is told for its new text. 250
// is passed on as it is, and the 100 after it brings no further line.
TEST(ActionMessages, ProgressIsToldWhenItMoves) {
  auto lines = LinesOf([](TWorkAction& self) {
    self.SendProgress(u"", 40);
    self.SendProgress(u"", 40);
    self.SendProgress(u"Copying", 40);
    self.SendProgress(u"", 250);
    self.SendProgress(u"", 100);
    return true;
  });
  EXPECT_THAT(lines, ElementsAre(u"40% ", u"40% Copying", u"250% "));
}

TEST(ActionMessages, AScriptMayChangeWhatIsLogged) {
  ClassInfo::Of<TActionStatusMessageScriptImpl>();
  auto lines = LinesOf([](TWorkAction& self) { return self.LogInfo(u"hello"), true; },
                       [](TWorkAction& self, TRecordingContext& context) {
    SetScript(self, u"OnStatusMessage", u"louder");
    context.OnExecuteScript = [](TPMAction& running, const Text& name, Variant&) {
      // The script gets the message as an object and changes it through its properties, by name.
      // The changes are seen in the line that is logged afterwards.
      auto message =
          running.GetScriptByName(name)->GetParams().GetParamByName(u"StatusMessage")->Value.ToObject();
      auto& type = message->GetClass();
      type.PropertyNamed(u"MessageText")
          .SetText(*message, UpperCase(type.PropertyNamed(u"MessageText").GetText(*message)));
      type.PropertyNamed(u"StatusTag").SetText(*message, u"Warning");
      return true;
    };
  });
  EXPECT_THAT(lines, ElementsAre(u"W HELLO"));
}

// The script handles all messages for the log. Its own failure is such a message, too.
TEST(ActionMessages, AScriptThatFailsIsAskedOnce) {
  for (bool compiles : {true, false}) {
    int calls = 0;
    bool finished = false;
    // Setting `finished` behind the logging proves that the script's failure didn't reach the
    // work.
    auto lines = LinesOf([&](TWorkAction& self) { return self.LogInfo(u"hello"), finished = true; },
                         [&](TWorkAction& self, TRecordingContext& context) {
      SetScript(self, u"OnStatusMessage", u"broken");
      context.OnExecuteScript = [&, compiles](TPMAction&, const Text&, Variant&) {
        calls++;
        // The two ways to fail: raising, whose text ends up in the log, and returning false, for
        // which a general text is logged.
        return compiles ? throw Exception(u"line 3") : false;
      };
    });
    // The message about the failure isn't given to the script that failed, which could go on
    // without end.
    EXPECT_EQ(calls, 1);
    EXPECT_TRUE(finished);
    ASSERT_GE(lines.size(), 2u);
    EXPECT_EQ(lines[0], u"I hello");
    EXPECT_EQ(lines[1], compiles
                            ? u"E Could not execute OnStatusMessage script : line 3"
                            : u"E Could not execute OnStatusMessage script : OnStatusMessage script failed.");
  }
}

TEST(ActionMessages, ScriptsSendThemByTagNumbers) {
  auto lines = LinesOf([](TWorkAction& self) {
    // A text alone is information, 3 as the second value makes it an error, and an empty list
    // sends nothing.
    self.SendMessageFromScript(std::vector<Variant>{u"plain"});
    self.SendMessageFromScript(std::vector<Variant>{u"bad", 3});
    self.SendMessageFromScript({});
    return true;
  });
  EXPECT_THAT(lines, ElementsAre(u"I plain", u"E bad"));
}

// ---- Output monitors ----

struct MonitorCase {
  TMonitorBehaviour Behaviour;
  bool Found;
  std::vector<Text> Lines;
  bool Result;  // the action fails when something is found
};

class OutputMonitors : public testing::Test {
protected:
  OutputMonitors() {
    Project->Define(u"Seen", u"");
    Project->Define(u"Wanted", u"error");
    Project->Add(Action);
  }
  TPMActionOutputMonitor& Add(TMonitorBehaviour behaviour, const Text& match, TMonitorMatchMode mode = {}) {
    auto monitor = Make<TPMActionOutputMonitor>();
    monitor->SetBehaviour(behaviour);
    monitor->SetMatchString(match);
    monitor->SetMatchMode(mode);
    monitor->SetVariableName(u"Seen");
    // Replaces the whole list, so one monitor is at work at a time. The list keeps it alive, and
    // the returned reference is good until the next call.
    Action->GetOutputMonitors() = {monitor};
    return *monitor;
  }
  std::vector<Text> Run(std::initializer_list<TextView> output, bool result = true) {
    // The lines are copied because the action keeps its work after this call, when `output` is
    // gone.
    Action->Work = [lines = std::vector<Text>(output.begin(), output.end()), result](TWorkAction& self) {
      for (auto& line : lines) self.LogInfo(line);
      return result;
    };
    Result = Context->Run(*Action);
    return Context->TakeLines();
  }

  Ref<TTestProject> Project = Make<TTestProject>();
  Ref<TRecordingContext> Context = Make<TRecordingContext>();
  Ref<TWorkAction> Action = Make<TWorkAction>();
  bool Result = false;
};

TEST_F(OutputMonitors, JudgeByWhatIsFound) {
  using enum TMonitorBehaviour;
  const Text failing = u"E Output Monitor : Failing because \"error\"";
  const Text succeeding = u"S Output Monitor : Succeeding because \"error\"";
  const MonitorCase cases[] = {
      {mbFailIfFound, true, {u"E an Error", failing + u" found."}, false},
      {mbFailIfFound, false, {u"I fine"}, true},
      {mbFailIfNotFound, true, {u"S an Error"}, false},
      {mbFailIfNotFound, false, {u"E fine", failing + u" not found."}, false},
      {mbSucceedIfFound, true, {u"S an Error", succeeding + u" found"}, true},
      {mbSucceedIfNotFound, false, {u"S fine", succeeding + u" not found"}, true},
      {mbSuppress, true, {}, false},
      {mbSuppress, false, {u"I fine"}, true},
      {mbSuppressNonMatching, true, {u"I an Error"}, false},
      {mbSuppressNonMatching, false, {}, true},
  };
  for (auto& [behaviour, found, lines, result] : cases) {
    SCOPED_TRACE(ToUtf8(EnumInfo::Of<TMonitorBehaviour>().NameOf(int(behaviour))));
    Add(behaviour, u"error");
    // The output has a capital letter and the pattern hasn't, so case doesn't count. The work
    // returns the opposite of `found`, which shows who decides: with mbSucceedIfFound the run
    // succeeds though the work failed, and with mbSuppress the result of the work stands.
    EXPECT_EQ(Run({found ? u"an Error" : u"fine"}, !found), lines);
    EXPECT_EQ(Result, result);
  }
}

TEST_F(OutputMonitors, WriteWhatTheyFindToAVariable) {
  using enum TMonitorBehaviour;
  using enum TMonitorMatchMode;
  struct {
    TMonitorBehaviour Behaviour;
    TMonitorMatchMode Mode;
    TextView Match, Value;
  } cases[] = {{mbFirstMatchToVariable, mmRegex, u"[0-9]+", u"12"},
               {mbFirstMatchToVariable, mmWildcard, u"b*6", u"b 56 78"},
               {mbLastMatchToVariable, mmRegex, u"[0-9]+", u"78"},
               {mbAllMatchesToVariable, mmRegex, u"[0-9]+", u"12\r\n34\r\n56\r\n78"},
               {mbAllMatchesToVariable, mmString, u"b 5", u"b 56 78"},
               {mbMatchCountToVariable, mmRegex, u"[0-9]+", u"4"},
               {mbMatchCountToVariable, mmString, u"nothing", u"0"}};
  for (auto& [behaviour, mode, match, value] : cases) {
    SCOPED_TRACE(ToUtf8(match));
    Add(behaviour, Text(match), mode);
    // Regular expressions store just the part that matched, `12` for instance, while the other
    // modes store the whole line. Matches are counted and not lines: two numbers in each of two
    // lines make 4.
    Run({u"a 12 34", u"b 56 78"});
    EXPECT_EQ(Project->ValueOf(u"Seen"), value);
    EXPECT_TRUE(Result);
  }
}

TEST_F(OutputMonitors, SayThatAVariableIsMissing) {
  // No variable has this name. The warning comes even without any output, and the action still
  // succeeds.
  Add(TMonitorBehaviour::mbMatchCountToVariable, u"a").SetVariableName(u"Sene");
  EXPECT_THAT(Run({}), testing::ElementsAre(u"W Output Monitor : There is no variable \"Sene\" to write to"));
  EXPECT_TRUE(Result);
}

TEST_F(OutputMonitors, TakeLinesOutOfAMessage) {
  // The variable stands for `error`. Of the four lines only `an error` holds it as a word:
  // `errors` goes on with a letter, and in the last a letter comes before it, one beyond ASCII.
  Add(TMonitorBehaviour::mbSuppress, u"%Wanted%").SetWholeWords(true);
  EXPECT_THAT(Run({u"one\r\nan error\r\nerrors\r\n\u00FCerror"}),
              ElementsAre(u"I one\r\nerrors\r\n\u00FCerror\r\n"));
  // When every line is taken out, no empty message remains.
  EXPECT_THAT(Run({u"error\r\nERROR"}), ElementsAre());
}

TEST_F(OutputMonitors, FindWordsWithSignsAndWhatAProgramHasWritten) {
  // The line break at the end of the pattern doesn't count. A word may also end in signs: `in C++`
  // is found, whereas in `ABC++` letters come before the C.
  Add(TMonitorBehaviour::mbSuppress, u"C++\r\n").SetWholeWords(true);
  EXPECT_THAT(Run({u"in C++", u"ABC++", u"C"}), ElementsAre(u"I ABC++", u"I C"));
}

TEST_F(OutputMonitors, TerminateWhatCanBeTerminated) {
  // The action can't be terminated at first. That is said once, at the first find, and at the end
  // the action fails instead.
  Add(TMonitorBehaviour::mbTerminateIfFound, u"fatal");
  EXPECT_THAT(
      Run({u"fatal", u"fatal again"}),
      ElementsAre(u"E fatal", u"E Output Monitor Error : Cannot terminate this action.", u"E fatal again",
                  u"E Output Monitor : Failing because \"fatal\" found. Unable to terminate action."));
  EXPECT_FALSE(Action->IsTerminated());

  // From here on the same find ends the run.
  Action->SetCanTerminate(true);
  EXPECT_THAT(Run({u"fatal"}), ElementsAre(u"E fatal", u"E Terminating...",
                                           u"E Ouptut Monitor : Terminated because \"fatal\" found."));
  EXPECT_TRUE(Action->IsTerminated());
  EXPECT_FALSE(Result);
}

TEST_F(OutputMonitors, AWrongPatternFailsTheAction) {
  Add(TMonitorBehaviour::mbSucceedIfFound, u"(", TMonitorMatchMode::mmRegex);
  auto lines = Run({u"text", u"more"});
  // The two lines of output and one error: a pattern that can't be read is reported once and not
  // for each line.
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_THAT(lines[2], Starts(u"E Output Monitor : An error occurred while monitoring output : "));
  EXPECT_FALSE(Result);
}

TEST_F(OutputMonitors, AFailedTryDoesntCountInTheNext) {
  Add(TMonitorBehaviour::mbFailIfFound, u"busy");
  Action->SetMaxRetryAttempts(1);
  Action->SetRetryPauseInterval(0);
  // The work returns true in both tries, and only the monitor makes the first one fail. The second
  // is silent and succeeds, provided that the earlier find is forgotten.
  Action->Work = [](TWorkAction& self) {
    if (self.Attempts == 1) self.LogInfo(u"busy");
    return true;
  };
  EXPECT_TRUE(Context->Run(*Action));
}

}  // namespace
