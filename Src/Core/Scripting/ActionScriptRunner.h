#pragma once

#include "Core/Scripting/ScriptEngineProvider.h"

#include <functional>

namespace Orvane {

// Runs the scripts of actions for the runner of their target. Blank scripts count as run. What goes wrong is
// told in the messages of the action.
class TActionScriptRunner {
public:
  bool GetScriptDebuggerEnable() const { return FScriptDebuggerEnable; }
  void SetScriptDebuggerEnable(bool value) { FScriptDebuggerEnable = value; }

  // The script must be there.
  bool ExecuteScript(TPMAction& action, TextView name, Variant& result) const;

  // Whether a condition holds. What goes wrong is raised.
  bool Evaluate(TPMAction& action, TBuildScript& condition) const;
  // Whether the condition could be evaluated; if not, the run has to end. `skip` stays without a condition.
  bool CheckCondition(TPMAction& action, bool& skip) const;
  // What runs before and after the action, and may change what the runner does. After a failure the status of
  // the action is bsError.
  bool DoBeforeScript(TPMAction& action, bool& skip) const;
  bool DoAfterScript(TPMAction& action, bool& actionResult, bool& goOn) const;

private:
  // `readBack` takes the values that the script has left.
  bool Run(TPMAction& action, TBuildScript& script, Variant& result,
           const std::function<void()>& readBack = {}) const;

  bool FScriptDebuggerEnable = false;
};

}  // namespace Orvane
