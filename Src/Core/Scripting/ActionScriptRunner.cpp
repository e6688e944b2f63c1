/*
 * Runs the scripts of an action: named ones, those before and after it, and its condition. All but
 * the condition go through Run, which builds the text with TextOf in the engine's language and
 * leaves binding the engine and telling errors to RunTellingErrors. The before and after scripts
 * get values through a TScriptCall and hand them back by a readBack function. Evaluate binds an
 * engine itself and lets exceptions out, which CheckCondition turns into messages.
 */
#include "Core/Scripting/ActionScriptRunner.h"

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionProject.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/Complaints.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/Options/GeneralOptions.h"
#include "Core/Scripting/BoundScriptEngine.h"
#include "Core/Scripting/ScriptText.h"

namespace Orvane {
namespace {

// What the user has written, with what the scripts of its project share.
TScriptText TextOf(TPMAction& action, TBuildScript& script, const TScriptLanguage& language) {
  TScriptText text;
  auto project = action.GetProject();
  const Text shared = project ? project->GetGlobalScriptText(language.Name) : Text();
  auto addShared = [&] {
    if (!shared.empty()) text.Add(u"Project Global Script", shared);
  };
  // A language that runs whole has the shared text before the user's script. The others get the
  // script framed by header and footer, and only then the shared text and the units, outside that
  // frame.
  if (language.RunsWhole) {
    addShared();
    text.Add({}, script.GetScript());
    return text;
  }
  auto options = language.Explicit.empty() ? nullptr : ScriptOptions();
  if (options && options->OptionExplicit) text.AddFrame(language.Explicit);
  text.AddFrame(language.GetHeader(script.GetName(), script.GetParams()));
  text.Add({}, script.GetScript());
  text.AddFrame(language.GetFooter(script.GetParams().GetScriptType()));
  addShared();
  text.AddUnits(language, &action);
  return text;
}

}  // namespace

bool TActionScriptRunner::ExecuteScript(TPMAction& action, TextView name, Variant& result) const {
  auto script = action.GetScriptByName(name);
  Assert(bool(script), u"Invalid ScriptName in TTargetRunner.ExecuteScript");
  return Run(action, *script, result);
}

bool TActionScriptRunner::Run(TPMAction& action, TBuildScript& script, Variant& result,
                              const std::function<void()>& readBack) const {
  // No engine is made for a blank script; result and the values that readBack would set stay as
  // they were.
  if (!script.HasText()) return true;
  const TScriptIdentity identity{script.GetName(), script.GetScriptLanguage(), FScriptDebuggerEnable};
  return RunTellingErrors(action, identity, [&](TPMScriptEngine& engine) {
    const TScriptText text = TextOf(action, script, engine.GetLanguage());
    result = engine.Execute(text, script.GetName(), script.GetParams());
    // Runs within the work of RunTellingErrors, while the engine is still bound, so an exception
    // here is logged and makes Run answer false.
    if (readBack) readBack();
  });
}

bool TActionScriptRunner::Evaluate(TPMAction& action, TBuildScript& condition) const {
  return BoundScriptEngine(action, condition.GetScriptLanguage(), false)->Evaluate(condition.GetScript());
}

bool TActionScriptRunner::CheckCondition(TPMAction& action, bool& skip) const {
  auto condition = action.GetFilledScript(u"Condition");
  if (!condition) return true;
  const Text& language = condition->GetScriptLanguage();
  TMessageGroup group(action, Concat({u"Execute Condition (", language, u")"}),
                      TMessageGroupType::gtExecuteCondition);
  try {
    action.LogInfo(u"Condition : ", condition->GetScript());
    skip = !Evaluate(action, *condition);
  } catch (const std::exception& error) {
    // An evaluation that throws gives skip and the answer false, whereas a condition that doesn't
    // hold gives skip and the answer true: only the first is a failure.
    skip = true;
    action.LogError(u"Error In Execute Condition (", language, u") ", action.GetDescription(), u" : ",
                    MessageOf(error));
    return false;
  }
  if (skip) action.LogInfo(u"Action Skipped because Condition evaluated to False");
  else action.LogSuccess(u"Condition evaluated to True");
  group.CloseWith(TStatusTag::Information);
  return true;
}

bool TActionScriptRunner::DoBeforeScript(TPMAction& action, bool& skip) const {
  TScriptCall call(action, u"BeforeAction");
  if (!call) return true;
  // The script starts from the runner's current value. skip changes only after the script has run
  // through; after an error it is as before.
  call[u"SkipAction"] = skip;
  Variant result;
  if (Run(action, call.Script(), result, [&] { skip = call[u"SkipAction"].ToBool(); })) return true;
  action.SetActionStatus(TPMActionStatus::bsError);
  action.LogError(u"Error in BeforeScript : ", call.Script().GetScriptLanguage(),
                  u", This Action did not execute.");
  return false;
}

bool TActionScriptRunner::DoAfterScript(TPMAction& action, bool& actionResult, bool& goOn) const {
  TScriptCall call(action, u"AfterAction");
  if (!call) return true;
  call[u"ActionResult"] = actionResult;
  call[u"Continue"] = goOn;
  Variant result;
  // Kept before readBack can change actionResult: if ActionResult is read as false and reading
  // Continue then throws, the message still speaks of the action's own result.
  bool hasSucceeded = actionResult;
  auto readBack = [&] {
    actionResult = call[u"ActionResult"].ToBool();
    goOn = call[u"Continue"].ToBool();
  };
  if (Run(action, call.Script(), result, readBack)) {
    if (!actionResult) action.SetActionStatus(TPMActionStatus::bsError);
    return true;
  }
  LogErrorOfLateScript(action, u"AfterAction", u"Error in AfterScript : " + call.Script().GetScriptLanguage(),
                       hasSucceeded);
  action.SetActionStatus(TPMActionStatus::bsError);
  actionResult = false;
  return false;
}

}  // namespace Orvane
