/*
 * Runs an action's scripts and condition on engines from TCoreScripting::Provider(). Run does the
 * common work for the named, before and after scripts: it checks the language, binds an engine,
 * executes, reads values back, and leaves the reason of a failure in error. Conditions pass
 * through Evaluate instead, whose exceptions CheckCondition catches and logs. A bound engine goes
 * back to the provider when its BoundScriptEngine goes out of scope.
 */
#include "Core/Scripting/ActionScripts.h"

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionProject.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {
namespace {

// An engine that is bound to an action, for as long as this lives.
class BoundScriptEngine {
public:
  BoundScriptEngine(TPMAction& action, TextView language, bool enableDebugger)
      : FEngine(TCoreScripting::Provider().GetScriptEngine(language)) {
    FEngine->SetAction(&action);
    FEngine->SetDisableDebugger(!enableDebugger);
  }
  // A copy would release the same engine a second time.
  BoundScriptEngine(const BoundScriptEngine&) = delete;
  ~BoundScriptEngine() { TCoreScripting::Provider().ReleaseScriptEngine(FEngine); }
  TPMScriptEngine* operator->() const { return FEngine.Get(); }

private:
  const Ref<TPMScriptEngine> FEngine;
};

constexpr TextView ScriptErrorLine = u"------------------------------------------------------";

}  // namespace

bool TActionScripts::ExecuteScript(TPMAction& action, TextView name, Variant& result, Text& error) const {
  auto script = action.GetScriptByName(name);
  Assert(bool(script), u"Invalid ScriptName in TTargetRunner.ExecuteScript");
  return Run(action, *script, result, error);
}

bool TActionScripts::Run(TPMAction& action, TBuildScript& script, Variant& result, Text& error,
                         const std::function<void()>& readBack) const {
  // Cleared before the first return, so after a blank script error is empty and holds nothing from
  // an earlier run.
  error.clear();
  if (!script.HasText()) return true;
  const Text& language = script.GetScriptLanguage();
  // Leaves the reason in error, logs it and answers false, so that a failing step can return in
  // one statement.
  auto fail = [&](TextView what, TextView why) {
    error = Concat({what, why});
    action.LogError(error);
    return false;
  };
  if (!TCoreScripting::Provider().GetLanguage(language))
    return fail(u"No script engine was available for language : ", language);

  // Stands outside the try blocks: a failure to load gets its own message in the first, and the
  // engine lives on through the second.
  std::optional<BoundScriptEngine> engine;
  try {
    engine.emplace(action, language, FScriptDebuggerEnable);
  } catch (const std::exception& raised) {
    return fail(u"Error loading Script Engine : ", FromUtf8(raised.what()));
  }
  try {
    auto project = action.GetProject();
    Text globalScript = project ? project->GetGlobalScriptText(language) : Text();
    // On false, error goes to the caller as the engine left it. It isn't logged here, and readBack
    // is not called.
    if (!(*engine)->ExecuteScript(script, globalScript, result, error)) return false;
    if (readBack) readBack();
    return true;
  } catch (const std::exception& raised) {
    fail(u"Error Executing Script : ", FromUtf8(raised.what()));
    // Only an EInvalidPointer asks for the stack trace, and an empty trace is not logged.
    bool isOurs = dynamic_cast<const EInvalidPointer*>(&raised);
    if (Text trace = isOurs ? GetStackTrace() : Text(); !trace.empty()) action.LogError(trace);
    return false;
  }
}

bool TActionScripts::Evaluate(TPMAction& action, TBuildScript& condition) const {
  // The temporary lasts to the end of the full expression, so the engine is released after the
  // evaluation, also when that throws. Conditions run with the debugger disabled.
  return BoundScriptEngine(action, condition.GetScriptLanguage(), false)->Evaluate(condition);
}

bool TActionScripts::CheckCondition(TPMAction& action, bool& skip) const {
  auto condition = action.GetFilledScript(u"Condition");
  if (!condition) return true;
  const Text& language = condition->GetScriptLanguage();
  TMessageGroup group(action, Concat({u"Execute Condition (", language, u")"}),
                      TMessageGroupType::gtExecuteCondition);
  try {
    action.LogInfo(u"Condition : ", condition->GetScript());
    skip = !Evaluate(action, *condition);
  } catch (const std::exception& error) {
    skip = true;
    action.LogError(u"Error In Execute Condition (", language, u") ", action.GetDescription(), u" : ",
                    FromUtf8(error.what()));
    return false;
  }
  if (skip) action.LogInfo(u"Action Skipped because Condition evaluated to False");
  else action.LogSuccess(u"Condition evaluated to True");
  group.CloseWith(TStatusTag::Information);
  return true;
}

bool TActionScripts::DoBeforeScript(TPMAction& action, bool& skip, Text& error) const {
  TScriptCall call(action, u"BeforeAction");
  // Returns before Run could clear error, so that keeps what the caller had in it.
  if (!call) return true;
  call[u"SkipAction"] = skip;
  Variant result;
  if (Run(action, call.Script(), result, error, [&] { skip = call[u"SkipAction"].ToBool(); })) return true;
  action.SetActionStatus(TPMActionStatus::bsError);
  action.LogError(u"Error in BeforeScript : ", call.Script().GetScriptLanguage(),
                  u", This Action did not execute.");
  return false;
}

bool TActionScripts::DoAfterScript(TPMAction& action, bool& actionResult, bool& goOn, Text& error) const {
  TScriptCall call(action, u"AfterAction");
  if (!call) return true;
  call[u"ActionResult"] = actionResult;
  call[u"Continue"] = goOn;
  Variant result;
  // Remembers the action's own result for the message below, since readBack may already have
  // changed actionResult when reading Continue throws.
  bool hasSucceeded = actionResult;
  auto readBack = [&] {
    actionResult = call[u"ActionResult"].ToBool();
    goOn = call[u"Continue"].ToBool();
  };
  if (Run(action, call.Script(), result, error, readBack)) {
    if (!actionResult) action.SetActionStatus(TPMActionStatus::bsError);
    return true;
  }
  action.LogInfo(ScriptErrorLine);
  action.LogError(u"Error in AfterScript : ", call.Script().GetScriptLanguage());
  action.LogInfo(
      hasSucceeded ? u"This Action did execute successfully however an error occurred in the AfterAction "
                     u"script."
                   : u"This Action did execute but failed, and an error occurred in the AfterAction Script.");
  action.LogInfo(ScriptErrorLine);
  action.SetActionStatus(TPMActionStatus::bsError);
  // goOn isn't touched here, and readBack sets it last, so after a failure it has the value that
  // the caller passed.
  actionResult = false;
  return false;
}

}  // namespace Orvane
