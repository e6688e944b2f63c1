/*
 * Gives the stepping tests actions that are written as a line of text: the first word picks the
 * behaviour and the rest is its argument. The reported type is taken from the same word, so the
 * stepper treats a line as a try, a catch, a call or a plain action. Execute then does the work,
 * and for calls hands over to the dependency runner. What a step leaves behind, such as caught
 * errors, the errors of a call or the loop to leave, is kept in fields that the stepper asks for
 * through the overridden methods.
 */
#pragma once

#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/BlockActions.h"
#include "Core/Project/Project.h"
#include "Core/Stepping/Stepper.h"
#include "Core/Stepping/TargetDependencyRunner.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Variables/TargetParamValues.h"
#include "Runtime/Numbers.h"

namespace Orvane {

// An action that does what its line says:
//
//   say TEXT          fail TEXT           once TEXT (fails the first time)     set NAME VALUE
//   mute (fails without a word)
//   group             hang (until it is terminated)
//   try   catch VARIABLE   finally   end  stop True|False     exit            exitloop
//   call TARGET PARAMETER=VALUE>OUT       async (a group of which a branch was stopped)
class TLineAction : public TPMAction, public IPMCatchAction, public IPMEndAction, public IPMExitLoopAction {
public:
  static void Describe(ClassBuilder<TLineAction>& c) {
    c.Base<TPMAction>().StoredAs(u"action.line").Title(u"Line");
    c.Published(u"Line", &TLineAction::Line);
  }
  Text Line;

  Text Kind() const { return Line.substr(0, Line.find(u' ')); }
  // The test on the size covers lines of a single word, where cutting after the space would start
  // beyond the end. For "say hello" Kind is 3 long, so the argument starts at 4.
  Text Argument() const { return Line.size() > Kind().size() ? Line.substr(Kind().size() + 1) : Text(); }
  Text GetFormattedDescription() const override { return Line; }
  // The errors of a called target come first, so a failed call tells why the target failed.
  Text GetErrors() const override { return FCallErrors.empty() ? TPMAction::GetErrors() : FCallErrors; }

  TPMActionType GetActionType() const override {
    static const std::pair<TextView, TPMActionType> types[] = {
        {u"try", TPMActionType::atTryAction},         {u"catch", TPMActionType::atCatchAction},
        {u"finally", TPMActionType::atFinallyAction}, {u"end", TPMActionType::atEndAction},
        {u"stop", TPMActionType::atStopAction},       {u"exit", TPMActionType::atExitActionListAction},
        {u"exitloop", TPMActionType::atExitLoop},     {u"call", TPMActionType::atRunActionListAction},
        {u"async", TPMActionType::atAsyncAction}};
    const Text kind = Kind();
    for (auto& [name, type] : types)
      if (name == kind) return type;
    // Say, fail, set, hang, group and the other words missing from the table count as plain
    // actions.
    return TPMActionType::atStandardAction;
  }
  bool GetIsErrorFatal() const override { return Kind() == u"fatal"; }

  bool Execute() override {
    const Text kind = Kind(), argument = Argument();
    // The comma operator logs first and then yields the result, here and in the lines below.
    if (kind == u"say") return LogDebug(ExpandExpression(argument)), true;
    if (kind == u"fail" || kind == u"fatal") return LogError(argument), false;
    if (kind == u"mute") return false;
    // The first run logs the argument and fails; from the second run on, by a retry or a new call,
    // it succeeds.
    if (kind == u"once") return GetRunCount() > 1 || (LogError(argument), false);
    if (kind == u"set")
      return Set(argument.substr(0, argument.find(u' ')), argument.substr(argument.find(u' ') + 1));
    if (kind == u"hang") return Hang();
    if (kind == u"try" && GetRetryCount() > 0) LogDebug(u"again");
    if (kind == u"catch") return Catch(argument);
    if (kind == u"stop") return argument == u"True" || (LogError(u"stopped"), false);
    if (kind == u"exitloop") return ExitLoop();
    if (kind == u"call") return Call(argument);
    if (kind == u"async") GetActionContext()->StopBuild(argument == u"True");
    return true;
  }

  void SetException(bool value) override { FException = value; }
  void SetErrors(const Text& description, const Text& errors) override {
    FErrors = Concat({description, u": ", errors});
  }
  void StoreErrors(const Text& description, const Text& errors) override { SetErrors(description, errors); }
  Ref<TPMAction> GetLoopAction() const override { return FLoop; }
  void Reset() override { FLoop = nullptr; }

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override {
    // Decides whether a catch block's children run. Without an exception control goes back to the
    // parent and they are skipped. With one they run, and the exchange clears the flag so that a
    // later pass does not see it again. Execute has to read the flag before this.
    if (Kind() != u"catch" || state != TPMNextActionSourceState::nsBeforeChildren) return proposed;
    return std::exchange(FException, false) ? proposed : TPMNextAction::naDelegateToParent;
  }

private:
  bool Set(const Text& name, const Text& value) {
    SetVariable(name, ExpandExpression(value));
    return true;
  }
  bool Hang() {
    LogInfo(u"hanging");
    SetCanTerminate(true);
    // Only the terminate signal ends this wait. The action then returns false, so it counts as
    // failed, and termination is allowed only while it waits.
    GetTerminateSignal()->WaitFor(Forever);
    SetCanTerminate(false);
    return false;
  }
  bool Catch(const Text& variable) {
    // A catch that has nothing to catch still succeeds, but is marked as skipped.
    if (!FException) SetActionStatus(TPMActionStatus::bsCompletedSkipped);
    else if (!variable.empty()) SetVariable(variable, FErrors);
    return true;
  }
  bool ExitLoop() {
    FLoop = GetParent();
    while (FLoop && !Cast<IPMIteratorAction>(FLoop)) FLoop = FLoop->GetParent();
    if (!FLoop) return false;
    Cast<IPMIteratorAction>(FLoop)->ExitLoop();
    return true;
  }
  bool Call(const Text& argument) {
    auto words = Split(argument, u' ');
    auto settings = TRunSettings::ForCallFrom(*this);
    // The name is expanded, so a call may take its target from a variable, as in "call %Next%".
    auto target = settings.Project->GetActionLists()->GetListByName(ExpandExpression(words[0]));
    auto values = Make<TTargetParamValueList>();
    for (size_t i = 1; i < words.size(); i++) {
      const Text& word = words[i];
      // In "Text=a>Result" the signs stand at 4 and 6, so the value is a and the out variable
      // Result. Without a > the end of the word takes its place. Words are split at spaces, so a
      // value can't contain one.
      const size_t sign = word.find(u'='), out = std::min(word.find(u'>'), word.size());
      values->AddParamValue(word.substr(0, sign), word.substr(sign + 1, out - sign - 1));
      if (out < word.size()) values->ToList().back()->SetOutVariableName(word.substr(out + 1));
    }
    TTargetDependencyRunner runner(settings, this, GetVariableNameSpace());
    const TRunResult& result = runner.Run(target, values);
    // Replaced by every call, so that a retry does not report the errors of the attempt before it.
    FCallErrors = result.Errors;
    return result.Succeeded;
  }

  bool FException = false;
  Text FErrors, FCallErrors;
  Ref<TPMAction> FLoop;
};

// "loop COUNT VARIABLE"
class TLineLoop : public TPMBaseIterator {
public:
  static void Describe(ClassBuilder<TLineLoop>& c) {
    c.Base<TPMBaseIterator>().StoredAs(u"action.line.loop").Title(u"Loop");
    c.Published(u"Count", &TLineLoop::Count);
  }
  // Lets a loop run without a variable to hold its current value.
  TLineLoop() { SetVariableNotCompulsory(true); }
  int32_t Count = 0;
  Text GetFormattedDescription() const override { return u"loop " + IntToText(Count); }

protected:
  bool BeforeFirstIteration() override { return SetIterationCount(Count), true; }
  Variant GetCurrentValue() override { return GetCurrentIteration(); }
};

}  // namespace Orvane
