#include "Core/Scripting/ScriptEngineProvider.h"

#include "Core/Actions/Action.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {

void TPMScriptEngineProvider::RegisterScriptEngine(const TScriptLanguage& language) {
  if (GetLanguage(language.Name)) return;
  std::lock_guard lock(FLock);
  FLanguages.push_back(std::make_unique<const TScriptLanguage>(language));
}

const TScriptLanguage* TPMScriptEngineProvider::GetLanguage(TextView name) const {
  std::lock_guard lock(FLock);
  return FindNamed(FLanguages, name, &TScriptLanguage::Name);
}

std::vector<Text> TPMScriptEngineProvider::GetLanguages() const {
  std::lock_guard lock(FLock);
  std::vector<Text> names;
  for (auto& language : FLanguages) names.push_back(language->Name);
  return names;
}

Ref<TPMScriptEngine> TPMScriptEngineProvider::GetScriptEngine(TextView languageName, bool exclusive) {
  const TScriptLanguage* language = GetLanguage(languageName);
  if (!language) throw Exception(Concat({u"No script engine registered for language : ", languageName}));
  auto engine = exclusive ? nullptr : TakeIdle(*language);
  if (!engine) engine = Make<TPMScriptEngine>(*language);
  std::lock_guard lock(FLock);
  FBusy.push_back(engine);
  return engine;
}

Ref<TPMScriptEngine> TPMScriptEngineProvider::TakeIdle(const TScriptLanguage& language) {
  std::lock_guard lock(FLock);
  auto found = std::ranges::find_if(FIdle, [&](auto& engine) { return &engine->GetLanguage() == &language; });
  if (found == FIdle.end()) return nullptr;
  auto engine = *found;
  FIdle.erase(found);
  return engine;
}

void TPMScriptEngineProvider::ReleaseScriptEngine(const Ref<TPMScriptEngine>& engine, bool cache) {
  engine->Finish();
  {
    std::lock_guard lock(FLock);
    if (std::erase(FBusy, engine) == 0) return;  // else nobody interrupts it any more
  }
  engine->Reset();
  if (!cache || !engine->GetLanguage().CanBeCached) return;
  std::lock_guard lock(FLock);
  if (FIdle.size() < MaxIdle) FIdle.push_back(engine);
}

bool TPMScriptEngineProvider::IsRunningScriptOf(const TPMAction& action) const {
  std::lock_guard lock(FLock);
  return std::ranges::any_of(FBusy, [&](auto& engine) { return engine->GetAction() == &action; });
}

// One script may run within another, when that sends a message.
bool TPMScriptEngineProvider::InterruptScriptOf(const TPMAction& action) {
  std::lock_guard lock(FLock);
  bool isRunning = false;
  for (auto& engine : FBusy) {
    if (engine->GetAction() != &action) continue;
    engine->InterruptScript();
    isRunning = true;
  }
  return isRunning;
}

TPMScriptEngineProvider& ScriptEngineProvider() {
  static auto& provider = *new TPMScriptEngineProvider;
  return provider;
}

}  // namespace Orvane
