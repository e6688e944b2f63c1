#include "Core/Scripting/ScriptEngineProvider.h"

#include "Core/Actions/Action.h"

#include <algorithm>

namespace Orvane {

void TPMScriptEngineProvider::RegisterScriptEngine(const TScriptLanguage& language) {
  if (GetLanguage(language.Name)) return;
  std::lock_guard lock(FLock);
  FLanguages.push_back(std::make_unique<const TScriptLanguage>(language));
}

const TScriptLanguage* TPMScriptEngineProvider::GetLanguage(TextView name) const {
  std::lock_guard lock(FLock);
  auto found =
      std::ranges::find_if(FLanguages, [&](auto& language) { return SameText(language->Name, name); });
  return found == FLanguages.end() ? nullptr : found->get();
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
  TEngine taken{language, exclusive ? nullptr : TakeIdle(*language)};
  if (!taken.Engine) taken.Engine = language->Create();
  if (!taken.Engine) throw Exception(Concat({u"No script engine available for language : ", languageName}));
  {
    std::lock_guard lock(FLock);
    FBusy.push_back(taken);
  }
  taken.Engine->EngineAllocated();
  return taken.Engine;
}

Ref<TPMScriptEngine> TPMScriptEngineProvider::TakeIdle(const TScriptLanguage& language) {
  std::lock_guard lock(FLock);
  auto found = std::ranges::find(FIdle, &language, &TEngine::Language);
  if (found == FIdle.end()) return nullptr;
  auto engine = found->Engine;
  FIdle.erase(found);
  return engine;
}

void TPMScriptEngineProvider::ReleaseScriptEngine(const Ref<TPMScriptEngine>& engine, bool cache) {
  std::unique_lock lock(FLock);
  auto found = std::ranges::find(FBusy, engine, &TEngine::Engine);
  if (found == FBusy.end()) return;
  TEngine released = *found;
  FBusy.erase(found);  // from now on nobody interrupts it
  lock.unlock();

  engine->SetAction(nullptr);
  engine->SetDisableDebugger(false);
  engine->SetDisableVariables(false);
  engine->EngineReleased();
  if (!cache || !released.Language->CanBeCached) return;
  lock.lock();
  if (FIdle.size() < MaxIdle) FIdle.push_back(released);
}

TPMScriptEngine* TPMScriptEngineProvider::FindRunning(const TPMAction& action) const {
  for (auto& busy : FBusy)
    if (busy.Engine->GetAction() == &action && busy.Engine->IsRunning()) return busy.Engine.Get();
  return nullptr;
}

bool TPMScriptEngineProvider::IsRunningScriptOf(const TPMAction& action) const {
  std::lock_guard lock(FLock);
  return FindRunning(action);
}

bool TPMScriptEngineProvider::InterruptScriptOf(const TPMAction& action) {
  std::lock_guard lock(FLock);
  TPMScriptEngine* running = FindRunning(action);
  if (running) running->InterruptScript();
  return running;
}

TPMScriptEngineProvider& TCoreScripting::Provider() {
  static auto& provider = *new TPMScriptEngineProvider;
  return provider;
}

}  // namespace Orvane
