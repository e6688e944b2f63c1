/*
 * Binds a script engine to an action and runs work on it, turning exceptions into messages of the
 * action and the answer false.
 */
#include "Core/Scripting/BoundScriptEngine.h"

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionContext.h"

#include <optional>

namespace Orvane {

// Delegates first: from then on the object counts as constructed, so an exception in this body
// still runs the destructor.
BoundScriptEngine::BoundScriptEngine(TPMAction& action, TextView language, bool enableDebugger)
    : BoundScriptEngine(language) {
  FEngine->SetAction(&action);
  FEngine->SetDisableDebugger(!enableDebugger);
  // An order to end the action, given a moment ago, also ends its script.
  if (auto context = action.GetActionContext()) context->CanTerminateChanged(action);
}

// Loading and running have separate try blocks because their messages differ; work isn't called
// when no engine could be bound.
bool RunTellingErrors(TPMAction& action, const TScriptIdentity& script,
                      const std::function<void(TPMScriptEngine& engine)>& work) {
  std::optional<BoundScriptEngine> engine;
  try {
    engine.emplace(action, script.Language, script.EnableDebugger);
  } catch (const std::exception& raised) {
    action.LogError(u"Error loading Script Engine : ", MessageOf(raised));
    return false;
  }
  try {
    work(**engine);
    return true;
  } catch (const EScriptFailure& failure) {
    action.LogError(u"Error Executing script : " + script.Name);
    action.LogError(failure.Message());
    if (!failure.Position.empty()) action.LogError(failure.Position);
  } catch (const std::exception& raised) {
    action.LogError(u"Error Executing Script : ", MessageOf(raised));
  }
  return false;
}

}  // namespace Orvane
