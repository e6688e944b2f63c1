/*
 * Lets a test write a project as indented text and read its run back as lines of text. The fixture
 * turns the text into a tree of line actions and hands the runner an application whose channel
 * records messages. The run posts from its own thread, so the lines are kept under a lock, while
 * the completed flag belongs to the host and is set as it pumps. A test fills targets, runs, and
 * awaits the end once for each run; awaiting clears the flag and empties the log for the next one.
 */
#pragma once

#include "Core/Actions/BreakPoint.h"
#include "Core/Actions/RegisterActionTypes.h"
#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/Options/RegisterOptionTypes.h"
#include "Core/Project/RegisterProjectTypes.h"
#include "Core/ProjectObjects/FileSets/RegisterFileSetTypes.h"
#include "Core/ProjectObjects/RegisterProjectObjectTypes.h"
#include "Core/Scripting/RegisterScriptingTypes.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Stepping/ApplicationInstance.h"
#include "Core/Stepping/ProjectRunner.h"
#include "Core/Targets/RegisterTargetTypes.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Targets/TargetParameters.h"
#include "Core/Variables/GlobalNamespaceManager.h"
#include "Core/Variables/RegisterVariableTypes.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "LineActions.h"
#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

// Keeps what a run tells, a line each, at the moment when it is told:
//
//   build, title NAME, build done|failed      [NAME, ]NAME          of targets
//   > ACTION, < ACTION, ^ ACTION              its start, its end, the end of its children
//   I TEXT                                    what it says, behind the letter of the tag
//   break ACTION, end break ACTION            the run waits before it, and no longer does
//   pause, go on                              of the run; pausing, continuing: for the interval after an
//   action
class TRecordingChannel : public IMessageChannel {
public:
  // The lock does not guard this function itself, so set it while no run is going on.
  std::function<void(const Text& line)> OnLine;  // called on the thread of the run
  Ref<TPMProject> Project;

  std::vector<Text> TakeLines() {
    std::lock_guard lock(FLock);
    // Swaps in an empty list under the lock, so the next call gives only what was told since this
    // one.
    return std::exchange(FLines, {});
  }

  // Agrees to whatever is asked, so that no kind of message is held back on account of this
  // channel.
  bool IsHeard(uint32_t) const override { return true; }
  void PostMessage(const TMessagePtr& message) override {
    Text line = Describe(*message);
    // A message without a line of its own is dropped, so the readers of the log never meet an
    // empty line.
    if (line.empty()) return;
    {
      std::lock_guard lock(FLock);
      FLines.push_back(line);
    }
    // Called when the lock is free again. The function may wait for the main thread, and a
    // TakeLines there would otherwise block both threads for good.
    if (OnLine) OnLine(line);
  }
  bool GetEnabled() const override { return true; }
  void SetEnabled(bool) override {}
  Text GetOwnerID() const override { return {}; }
  void SetOwnerID(Text) override {}
  bool GetIncludeParentID() const override { return false; }
  void SetIncludeParentID(bool) override {}
  void Subscribe(const Ref<TMessageDispatcher>&) override {}
  void UnSubscribe(const Ref<TMessageDispatcher>&) override {}
  TOnErrorMethod GetOnError() const override { return {}; }
  void SetOnError(TOnErrorMethod) override {}
  void HandleError(const Text&) override {}

private:
  Text ActionOf(TextView originalID) const {
    // The messages of breakpoints carry only the ID of the original action, so its description is
    // looked up in the project; "?" stands for an action not found there.
    auto action = Project->FindActionByOriginalID(Text(originalID));
    return action ? action->GetDescription() : u"?";
  }
  // The first type that fits decides the form. An end adds words for its result: a stopped, failed
  // build gives "build failed by a stop", a target that went well just "]Default".
  Text Describe(const IMessage& message) const {
    if (message.As<TCoreBuildStartMessage>()) return u"build";
    if (auto end = message.As<TCoreBuildEndMessage>())
      return Concat(
          {u"build ", end->BuildResult ? u"done" : u"failed", end->BuildStopped ? u" by a stop" : u""});
    if (auto title = message.As<TCoreBuildSetLogTitleMessage>()) return Concat({u"title ", title->LogTitle});
    if (auto target = message.As<TCoreActionListStartMessage>()) return Concat({u"[", target->ActionListName});
    if (auto target = message.As<TCoreActionListEndMessage>())
      return Concat({u"]", target->ActionListName, target->ActionListResult ? u"" : u" failed"});
    if (auto target = message.As<TCoreTargetStatusMessage>()) return Concat({u"T ", target->MessageText});
    if (auto start = message.As<TCoreActionStartMessage>()) return Concat({u"> ", start->ActionLogTitle});
    if (auto end = message.As<TCoreActionEndMessage>())
      return Concat({u"< ", end->ActionLogTitle, end->ActionResult ? u"" : u" failed"});
    if (auto done = message.As<TCoreActionChildrenDoneMessage>()) return Concat({u"^ ", done->MessageText});
    // The number of the status picks its letter by position, so the order of the letters must
    // follow the enumeration: number 4 gives "D", as in "D a". A number above 5 would make substr
    // throw.
    if (auto status = message.As<TCoreActionStatusMessage>())
      return Concat({TextView(u"ISWED").substr(size_t(status->Status), 1), u" ", status->MessageText});
    if (message.As<TCoreBuildPauseMessage>()) return u"pause";
    if (message.As<TCoreBuildContinueMessage>()) return u"go on";
    if (auto stop = message.As<TCoreActionBreakPointMessage>())
      return u"break " + ActionOf(stop->OriginalActionID);
    if (auto stop = message.As<TCoreActionEndBreakPointMessage>())
      return u"end break " + ActionOf(stop->OriginalActionID);
    if (message.As<TCoreActionPausingMessage>()) return u"pausing";
    if (message.As<TCoreActionContinuingMessage>()) return u"continuing";
    return {};
  }

  std::mutex FLock;  // guards the lines
  std::vector<Text> FLines;
};

// What the runner asks of its application: project, channel and variables. The rest gives empty
// answers, and including a project gives null.
class TTestApplication : public TObject, public IPMApplicationInstance {
public:
  // The project is held by the channel alone, so the two cannot disagree about it.
  Ref<TPMProject> GetProject() const override { return Channel->Project; }
  Text GetProjectFileName() const override { return {}; }
  Ref<IMessageChannel> GetActionMessageChannel() const override { return Channel; }
  Ref<TVariableNamespace> GetVariableNameSpace() const override { return Variables; }
  void SetEntryActionListID(const Text&) override {}
  Ref<IPMApplicationInstance> IncludeProject(const Text&, bool) override { return nullptr; }

  const Ref<TRecordingChannel> Channel = Make<TRecordingChannel>();
  Ref<TVariableNamespace> Variables;
};

// Targets are written as text, a line an action (see TLineAction), with those below it indented by two
// blanks. Behind a line may stand "|" and words: off, ignore, break, if=CONDITION, before=SCRIPT,
// after=SCRIPT, retry=COUNT, pause=MS.
class TSteppingTest : public testing::Test {
protected:
  static void SetUpTestSuite() {
    // The framework calls this function for each suite built on the fixture, but the types go into
    // registries of the whole process. The static value makes the first call do the work and later
    // ones pass it by.
    static const bool once = [] {
      RegisterActionTypes();
      RegisterVariableTypes();
      RegisterProjectObjectTypes();
      RegisterFileSetTypes();
      RegisterTargetTypes();
      RegisterProjectTypes();
      TSerializationRegistry::RegisterClasses<TLineAction, TLineLoop>();
      InstallExpressionExpander();
      RegisterOptionTypes();
      RegisterScriptingTypes();
      return true;
    }();
    (void)once;
  }

  TSteppingTest() {
    // The project gets a copy of the system variables as parent, so a test changes its copy and
    // not the namespace that other tests start from.
    System = GlobalNamespaceManager()->GetSystemVariableNamespace()->ThreadSafeClone();
    Project->GetVariables()->SetParentNamespace(System);
    Application->Variables = Project->GetVariables();
    Application->Channel->Project = Project;
    // The application is given its variables and its project first, as the runner may ask for them
    // from here on.
    Runner.SetProject(Application, Project);
    Runner.SetOnCompleted([this](TProjectRunner&) { IsCompleted = true; });
  }

  // Finds the target by name and fills it anew, or adds it. A test can thus change a target
  // between runs, and what refers to it stays good.
  Ref<TTarget> Target(const Text& name, TextView actions) {
    auto& targets = *Project->GetActionLists();
    auto target = targets.GetListByName(name);
    if (!target) target = targets.AddNewActionList(name);
    target->Clear();
    // Entry n is the action under which a line indented by n steps belongs; entry 0 is the root.
    std::vector<Ref<TPMAction>> parents{target->GetRootAction()};
    for (TextView line : SplitLines(actions)) {
      const size_t indent = line.find_first_not_of(u' ');
      if (indent == TextView::npos) continue;
      // Cuts the path back to the parent of this line. After "group" and "  say b" it holds three
      // entries; a following "say d" cuts it to the root, while another line with two blanks keeps
      // the group. A line may be only one step deeper than the one before it, or the path would be
      // filled up with null.
      parents.resize(indent / 2 + 1);
      auto action = MakeAction(line.substr(indent));
      parents.back()->AddChildAction(action);
      parents.push_back(action);
    }
    return target;
  }

  // The whole run, as the log has it.
  std::vector<Text> Run(TextView actions = {}) {
    // Without text the targets stay as they are, which runs the same actions again.
    if (!actions.empty()) Target(u"Default", actions);
    Runner.GetProjectTask()->Reset();
    Runner.Run();
    return AwaitEnd();
  }
  // Call it once for each run that was started: the flag is cleared here, and without another end
  // the loop would pump forever.
  std::vector<Text> AwaitEnd() {
    while (!IsCompleted) Runner.Pump(Forever);
    IsCompleted = false;
    return Application->Channel->TakeLines();
  }
  // What "say" and errors say, on one line, and "!" behind it when the run fails.
  Text Said(TextView actions = {}) {
    // "D a", "E b" and a failed run give "a b !"; a good run that says nothing gives an empty
    // text.
    Text said;
    for (const Text& line : Run(actions))
      if (line.starts_with(u"D ") || line.starts_with(u"E ") || line.starts_with(u"T "))
        said += line.substr(2) + u" ";
    said += Runner.GetRunResult() ? u"" : u"!";
    return Text(Trim(said));
  }

  void Define(const Text& name, const Text& value = {}) {
    Project->GetVariables()->AddVariable(
        {.Name = name, .VariableType = TVariableType::btString, .DefaultValue = value});
  }
  Text ValueOf(TextView name) const { return Project->GetVariables()->GetVariableValue(name).ToText(); }

  // Gives the commands at the moment when the run tells this line.
  void When(const Text& line, std::vector<TSteppingCommand> commands) {
    // The function outlives this call, so it keeps copies of the line and the commands. It stays
    // for later runs too, and sends the commands each time the line is told.
    Application->Channel->OnLine = [this, line, commands = std::move(commands)](const Text& told) {
      if (told != line) return;
      for (auto command : commands) Runner.GetStepper()->SendCommand(command);
    };
  }
  // Lets the run go on with this command, until it waits for another one or has ended.
  bool GoOn(void (TProjectRunner::*command)()) {
    (Runner.*command)();
    do Runner.Pump(Forever);
    while (!IsCompleted && !Runner.GetState().IsWaiting);
    return !IsCompleted;
  }

  const Ref<TPMProject> Project = Make<TPMProject>();
  const Ref<TTestApplication> Application = Make<TTestApplication>();
  Ref<TVariableNamespace> System;
  // Declared behind the project and the application, and so destroyed before them, even if a run
  // is still going on.
  TProjectRunner Runner;
  // Needs no lock, as the callback that sets it comes out of a Pump on the thread of the test.
  bool IsCompleted = false;

private:
  static Ref<TPMAction> MakeAction(TextView text) {
    // Without a bar this is the length of the text, so the line is the whole of it. In "say b |
    // break" it is 5, and the words begin 3 further on.
    const size_t bar = std::min(text.find(u" | "), text.size());
    const Text line(text.substr(0, bar));
    Ref<TPMAction> action;
    if (line.starts_with(u"loop ")) {
      auto words = Split(line, u' ');
      auto loop = Make<TLineLoop>();
      loop->Count = int32_t(TextToInt(words[1]));
      // A third word names the variable of the loop, as in "loop 2 E".
      if (words.size() > 2) loop->SetPMVariable(words[2]);
      action = loop;
    } else {
      auto plain = Make<TLineAction>();
      plain->Line = line;
      action = plain;
    }
    if (bar < text.size())
      for (const Text& word : Split(text.substr(bar + 3), u' ')) Set(*action, word);
    return action;
  }
  // Cuts at the first "=" only: "before=SkipAction=true" gives the value "SkipAction=true". A word
  // without one has an empty value, and an unknown word changes nothing. Words are parted at
  // blanks, so a value can hold none.
  static void Set(TPMAction& action, const Text& word) {
    const Text name = word.substr(0, word.find(u'=')),
               value = word.substr(std::min(name.size() + 1, word.size()));
    if (name == u"off") action.SetEnabled(false);
    if (name == u"ignore") action.SetIgnoreFailure(true);
    if (name == u"break") action.CreateBreakPoint();
    if (name == u"if") action.AddScript(u"Condition")->SetScript(value);
    if (name == u"before") action.AddScript(u"BeforeAction")->SetScript(value);
    if (name == u"after") action.AddScript(u"AfterAction")->SetScript(value);
    if (name == u"retry") action.SetMaxRetryAttempts(uint32_t(TextToInt(value)));
    if (name == u"pause") action.SetPauseInterval(uint32_t(TextToInt(value)));
  }
};

}  // namespace Orvane
