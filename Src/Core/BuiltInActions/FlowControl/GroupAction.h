/*
 * A container action with nothing to do itself: Execute succeeds at once, and the work lies in the
 * variable namespace it owns. The namespace is made along with the action and handed to others
 * through GetVariableNameSpace. A change of parent goes through UpdateNamespaceParent, so that the
 * namespace follows the action's place in the tree.
 */
#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/ActionEditing.h"
#include "Core/Variables/VariableNamespace.h"

namespace Orvane {

// Actions with variables that only they see. Whenever the group runs, these begin with their defaults.
class TGroupAction : public TPMAction, public IOwnsVariableNamespace, public IActionSearchInternals {
public:
  static void Describe(ClassBuilder<TGroupAction>& c);
  TGroupAction();
  bool Execute() override { return true; }
  void TellMistakes(const TTellMistake& tell) const override;

  Ref<TVariableNamespace> GetVariableNameSpace() const override { return FVariables; }
  std::vector<Text> GetDefinedVariables() const override;
  bool ActionHasVariables() const override { return FVariables->GetCount() > 0; }
  void ResetLocalVariables(bool raiseExceptions) override;

  void SetParent(const Ref<TPMAction>& parent) override;
  void HandleParentChanged() override { UpdateNamespaceParent(); }
  void UpdateNamespaceParent() override;

  void DoInternalSearch(const TSearchTestStringFunc& test,
                        const TSearchRegisterResultProc& registerResult) const override;
  void DoInternalReplace(TextView propertyPath, const Text& oldValue, const Text& newValue,
                         bool ignoreCase) override;

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  // Const, so the action keeps one and the same namespace for life. Resetting or loading can
  // change its contents but can't put another object here.
  const Ref<TVariableNamespace> FVariables = Make<TVariableNamespace>();
};

}  // namespace Orvane
