#include "Core/Targets/RootAction.h"

#include "Core/Variables/VariableNamespace.h"

namespace Orvane {
namespace {

void UpdateNamespacesBelow(TPMAction& action) {
  if (auto* owner = dynamic_cast<IOwnsVariableNamespace*>(&action)) owner->UpdateNamespaceParent();
  for (auto& child : action.GetChildActions()) UpdateNamespacesBelow(*child);
}

}  // namespace

void TRootAction::SetVariableNameSpace(const Ref<TVariableNamespace>& value) {
  FVariableNameSpace = value;
  if (value) UpdateNamespacesBelow(*this);
}

Ref<TVariableNamespace> TRootAction::GetVariableNameSpace() const {
  auto own = FVariableNameSpace.Data();
  return own ? own : TPMAction::GetVariableNameSpace();
}

}  // namespace Orvane
