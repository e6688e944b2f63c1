#include "Core/BuiltInActions/FlowControl/GroupAction.h"

#include "Core/Variables/VariableErrors.h"

namespace Orvane {

void TGroupAction::Describe(ClassBuilder<TGroupAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.group").Title(u"Action Group").HelpPage(508, u"ActionGroup.html");
}

TGroupAction::TGroupAction() {
  FVariables->SetName(u"Local");
  FVariables->SetNameSpaceScope(TVariableScope::vtLocal);
}

void TGroupAction::TellMistakes(const TTellMistake& tell) const {
  TPMAction::TellMistakes(tell);
  if (GetHasChildActions()) TellWhoHearsNothing(tell);
}

// ---- Variables ----

std::vector<Text> TGroupAction::GetDefinedVariables() const {
  std::vector<Text> names;
  for (auto& variable : FVariables->Variables()) names.push_back(variable->GetName());
  return names;
}

void TGroupAction::ResetLocalVariables(bool raiseExceptions) {
  TVariableAntiRecursion antiRecursion;
  try {
    FVariables->ResetVariables({antiRecursion, raiseExceptions, GetVariableExpander()}, {}, true);
  } catch (const EVariableResetException& error) {
    throw Exception(Concat({error.VariableName(), u": ", error.Message()}));
  }
}

void TGroupAction::SetParent(const Ref<TPMAction>& parent) {
  TPMAction::SetParent(parent);
  if (!parent) UpdateNamespaceParent();
}

void TGroupAction::UpdateNamespaceParent() {
  auto parent = GetParent();
  FVariables->SetParentNamespace(parent ? parent->GetVariableNameSpace() : nullptr);
}

// ---- Editors ----

void TGroupAction::DoInternalSearch(const TSearchTestStringFunc& test,
                                    const TSearchRegisterResultProc& registerResult) const {
  for (auto& variable : FVariables->Variables()) {
    const Text name = variable->GetName(), value = variable->GetDefaultValue();
    if (test(name)) registerResult(u"Variable.Name", name);
    if (!variable->GetIsPassword() && test(value))
      registerResult(Concat({u"Variable: ", name, u".DefaultValue"}), value);
  }
}

void TGroupAction::DoInternalReplace(TextView propertyPath, const Text& oldValue, const Text& newValue,
                                     bool ignoreCase) {
  if (!SameText(propertyPath, u"LocalVariable.DefaultValue")) return;
  for (auto& variable : FVariables->Variables())
    if (IsSameText(variable->GetDefaultValue(), oldValue, ignoreCase)) variable->SetDefaultValue(newValue);
}

// ---- Storing ----

void TGroupAction::GetChildren(const TSerializeChildProc& proc) const {
  FVariables->GetChildren(proc);
  TPMAction::GetChildren(proc);
}

void TGroupAction::AddChildObject(const Ref<TSerializableObject>& child) {
  TPMAction::AddChildObject(child);
  if (!As<TPMAction>(*child)) FVariables->AddChildObject(child);
}

}  // namespace Orvane
