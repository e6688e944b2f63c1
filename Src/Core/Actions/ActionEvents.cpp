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

ClassInfo::TEvents TPMAction::GetEvents() const {
  return IsComment() ? ClassInfo::TEvents() : GetClass().Events();
}

void TPMAction::AddActionScripts() {
  AddScript(u"Condition");
  for (auto& event : GetEvents()) AddScript(event->Name);
}

void TPMAction::EventsChanged() {
  if (FScriptState == ScriptState::None) return;  // the scripts are made when somebody asks for them
  AddActionScripts();
  for (auto& script : Scripts()) DeclareParameters(*script);
}

void TPMAction::DeclareParameters(TBuildScript& script) const {
  using enum TScriptParamType;
  TScriptParams& parameters = script.GetParams();
  parameters.Clear();
  const ClassInfo::TEvents events = GetEvents();
  const ScriptEvent* event = FindNamed(events, script.GetName(), &ScriptEvent::Name);
  if (!event) return;
  parameters.AddParam(u"Action", ptConst);
  for (auto& each : event->Parameters)
    parameters.AddParam(each.Name, each.Way == Passing::InOut ? ptVar : ptConst, each.Type);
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
  DeclareParameters(*script);
  return Scripts().emplace_back(script);
}

// A script that was read takes the place of the empty one.
void TPMAction::AddChildScript(const Ref<TBuildScript>& script) {
  if (IsComment()) return;
  DeclareParameters(*script);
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
