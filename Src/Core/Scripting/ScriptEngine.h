#pragma once

#include "Core/Actions/Forward.h"
#include "Runtime/Variant.h"

#include <mutex>

namespace Orvane {

// Runs scripts of one language. It belongs to one caller at a time, who binds it to the action whose objects
// the script may see. Other threads may ask for the action, and interrupt the script.
class TPMScriptEngine : public TObject {
public:
  // Whether a condition holds. What goes wrong is raised.
  virtual bool Evaluate(TBuildScript& condition) = 0;
  // The parameters of the script hold what goes in, and then what has come out. Behind it stands the text
  // that the scripts of a project share. False, and an error, when the script can't be compiled or fails.
  virtual bool ExecuteScript(TBuildScript& script, const Text& globalScript, Variant& result,
                             Text& error) = 0;
  virtual bool IsRunning() const = 0;
  virtual void InterruptScript() = 0;  // returns at once; the script ends with an error

  virtual void EngineAllocated() {}
  // Forgets all that the last script has left, also an interruption that came too late.
  virtual void EngineReleased() {}

  Ref<TPMAction> GetAction() const;
  virtual void SetAction(Ref<TPMAction> value);
  bool GetDisableDebugger() const { return FDisableDebugger; }
  void SetDisableDebugger(bool value) { FDisableDebugger = value; }
  bool GetDisableVariables() const { return FDisableVariables; }
  void SetDisableVariables(bool value) { FDisableVariables = value; }

private:
  mutable std::mutex FLock;  // guards the action
  Ref<TPMAction> FAction;
  bool FDisableDebugger = false, FDisableVariables = false;
};

}  // namespace Orvane
