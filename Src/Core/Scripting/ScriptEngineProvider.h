#pragma once

#include "Core/Scripting/ScriptEngine.h"

namespace Orvane {

// Hands out script engines. It keeps a few idle ones, since a new one is slow to make. Any thread may use it.
class TPMScriptEngineProvider {
public:
  void RegisterScriptEngine(const TScriptLanguage& language);  // the first of a name counts
  const TScriptLanguage* GetLanguage(TextView name) const;     // ignoring case; null when there is none
  std::vector<Text> GetLanguages() const;                      // in the order of their registration

  // Raises when there is no such language. An exclusive engine is always a new one.
  Ref<TPMScriptEngine> GetScriptEngine(TextView language, bool exclusive = false);
  void ReleaseScriptEngine(const Ref<TPMScriptEngine>& engine, bool cache = true);

  bool IsRunningScriptOf(const TPMAction& action) const;
  // Ends the scripts that an action is running, or is about to; false when there is none.
  bool InterruptScriptOf(const TPMAction& action);

private:
  Ref<TPMScriptEngine> TakeIdle(const TScriptLanguage& language);

  static constexpr size_t MaxIdle = 4;  // of all languages together

  mutable std::mutex FLock;  // guards all below
  std::vector<std::unique_ptr<const TScriptLanguage>> FLanguages;
  std::vector<Ref<TPMScriptEngine>> FIdle, FBusy;
};

TPMScriptEngineProvider& ScriptEngineProvider();  // of the process

}  // namespace Orvane
