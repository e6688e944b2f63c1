/*
 * Ties a tree of actions to the variables around it, and tells which settings and scripts on its
 * root have no effect. A new namespace is announced down the whole tree, so that actions with
 * namespaces of their own attach to it.
 */
#include "Core/Targets/RootAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Variables/VariableNamespace.h"

namespace Orvane {
namespace {

void UpdateNamespacesBelow(TPMAction& action) {
  if (auto* owner = dynamic_cast<IOwnsVariableNamespace*>(&action)) owner->UpdateNamespaceParent();
  for (auto& child : action.GetChildActions()) UpdateNamespacesBelow(*child);
}

// What would change the run of an action. Other settings are for designers.
constexpr TextView SettingsOfRuns[] = {
    u"ActionLogTitle",   u"Enabled",       u"IgnoreFailure",         u"LogActionProperties", u"LogToVariable",
    u"MaxRetryAttempts", u"PauseInterval", u"SuppressStatusMessages"};

}  // namespace

void TRootAction::SetVariableNameSpace(const Ref<TVariableNamespace>& value) {
  FVariableNameSpace = value;
  // Null only clears the reference: the namespaces below aren't told.
  if (value) UpdateNamespacesBelow(*this);
}

Ref<TVariableNamespace> TRootAction::GetVariableNameSpace() const {
  // Fetched once and kept, as a second look at the weak reference could find it gone.
  auto own = FVariableNameSpace.Data();
  return own ? own : TPMAction::GetVariableNameSpace();
}

void TRootAction::TellMistakes(const TTellMistake& tell) const {
  TPMAction::TellMistakes(tell);
  const auto tellVain = [&](const Text& what) {
    tell(Concat({what, u" of trootaction does nothing. Put an action.group around the actions: it can have it"}));
  };
  for (TextView name : SettingsOfRuns)
    if (GetClass().PropertyNamed(name).MustStore(*this)) tellVain(LowerAscii(name));
  for (int32_t i = 0; i < GetScriptCount(); i++)
    if (GetScript(i)->HasText()) tellVain(u"the script " + GetScript(i)->GetName());
}

}  // namespace Orvane
