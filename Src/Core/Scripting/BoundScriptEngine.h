#pragma once

#include "Core/Scripting/ScriptEngineProvider.h"

#include <functional>

namespace Orvane {

// An engine that is bound to an action, for as long as this lives.
class BoundScriptEngine {
public:
  BoundScriptEngine(TPMAction& action, TextView language, bool enableDebugger);
  BoundScriptEngine(const BoundScriptEngine&) = delete;
  ~BoundScriptEngine() { ScriptEngineProvider().ReleaseScriptEngine(FEngine); }
  TPMScriptEngine* operator->() const { return FEngine.Get(); }
  TPMScriptEngine& operator*() const { return *FEngine; }

private:
  explicit BoundScriptEngine(TextView language) : FEngine(ScriptEngineProvider().GetScriptEngine(language)) {}

  const Ref<TPMScriptEngine> FEngine;
};

struct TScriptIdentity {
  Text Name, Language;
  bool EnableDebugger = false;
};
// Lets `work` run a script of an action. What goes wrong is told in the messages of the action; then it is false.
bool RunTellingErrors(TPMAction& action, const TScriptIdentity& script,
                      const std::function<void(TPMScriptEngine& engine)>& work);

}  // namespace Orvane
