#include "Core/Actions/Action.h"
#include "Core/Actions/ActionScript.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Threads.h"

#include <algorithm>

namespace Orvane {

TPMAction::TScripts& TPMAction::Scripts() const {
  if (FScriptState == ScriptState::Made) return FScripts;
  std::lock_guard lock(GetMonitor());
  if (FScriptState == ScriptState::None) {
    FScriptState = ScriptState::Making;  // what is added now asks for the list again
    const_cast<TPMAction*>(this)->AddActionScripts();
    FScriptState = ScriptState::Made;
  }
  return FScripts;
}

void TPMAction::AddActionScripts() {
  AddScript(u"Condition");
  if (IsComment()) return;
  for (TextView name : {u"BeforeAction", u"AfterAction", u"OnStatusMessage", u"OnRetry"}) AddScript(name);
}

void TPMAction::InitialiseScriptParams(TBuildScript& script) const {
  using enum TScriptParamType;
  const Text& name = script.GetName();
  TScriptParams& params = script.GetParams();
  auto isFor = [&](TextView standard) {
    bool found = SameText(name, standard);
    if (found) params.AddParam(u"Action", ptConst);
    return found;
  };
  if (isFor(u"BeforeAction")) {
    params.AddParam(u"SkipAction", ptVar, u"Boolean");
  } else if (isFor(u"AfterAction")) {
    params.AddParam(u"ActionResult", ptVar, u"Boolean");
    params.AddParam(u"Continue", ptVar, u"Boolean");
  } else if (isFor(u"OnStatusMessage")) {
    params.AddParam(u"StatusMessage", ptConst, u"TActionStatusMessageScriptImpl");
  } else if (isFor(u"OnRetry")) {
    params.AddParam(u"CurrentRetry", ptConst);
    params.AddParam(u"AllowRetry", ptVar, u"Boolean");
  }
}

int32_t TPMAction::GetIndexOfScript(TextView name) const {
  auto& scripts = Scripts();
  return IndexOfNamed(scripts, name, &TBuildScript::GetName);
}

Ref<TBuildScript> TPMAction::GetScript(int32_t index) const {
  return index >= 0 && index < GetScriptCount() ? Scripts()[size_t(index)] : nullptr;
}

Ref<TBuildScript> TPMAction::GetScriptByName(TextView name) const {
  return GetScript(GetIndexOfScript(name));
}

Ref<TBuildScript> TPMAction::GetFilledScript(TextView name) const {
  if (FScriptState != ScriptState::Made) return nullptr;
  auto script = GetScriptByName(name);
  return script && script->HasText() ? script : nullptr;
}

Ref<TBuildScript> TPMAction::AddScript(TextView name) {
  if (auto known = GetScriptByName(name)) return known;
  auto script = Make<TBuildScript>();
  script->SetName(name);
  InitialiseScriptParams(*script);
  return Scripts().emplace_back(script);
}

// A script that was read takes the place of the empty one.
void TPMAction::AddChildScript(const Ref<TBuildScript>& script) {
  if (IsComment()) return;
  script->GetParams().Clear();
  InitialiseScriptParams(*script);
  int32_t index = GetIndexOfScript(script->GetName());
  if (index >= 0) Scripts()[size_t(index)] = script;
  else Scripts().push_back(script);
}

void TPMAction::ClearScripts() {
  Scripts().clear();
  AddActionScripts();
}

void TPMAction::SetDefaultScriptLang(const Text& language) {
  for (auto& script : Scripts()) script->SetScriptLanguage(language);
}

bool TPMAction::ActionHasScript() const {
  return FScriptState == ScriptState::Made && std::ranges::any_of(FScripts, [](auto& script) {
           return script->HasText() && !SameText(script->GetName(), u"Condition");
         });
}

}  // namespace Orvane
