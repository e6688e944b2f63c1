#include "Core/VarLens/Resolver.h"

#include "Core/VarLens/RootDescriptor.h"
#include "Core/VarLens/VariableDescriptors.h"

namespace Orvane {

Ref<IDescriptor> TVarLensResolver::Resolve(TextView name, TVarLensASTNodeType& kind) {
  using enum TVarLensASTNodeType;
  const TVarLensASTNodeType expected = kind;
  Ref<IDescriptor> found;
  if (expected == VariableName) found = ResolveVariable(name);
  if (expected == VariableNamespace) found = ResolveNamespace(name);
  if (found) return found;

  kind = ObjectName;
  if ((found = ResolveObject(name))) return found;
  kind = VariableNamespace;
  if (expected != kind && (found = ResolveNamespace(name))) return found;
  kind = VariableName;
  return expected != kind ? ResolveVariable(name) : nullptr;
}

Ref<IDescriptor> TVarLensResolver::ResolveObject(TextView name) {
  Ref<IDescriptor> object = FRootDescriptor->TryGetMember(name);
  if (object) FState.PrevDescriptor = object;
  return object;
}

Ref<IDescriptor> TVarLensResolver::ResolveNamespace(TextView name) {
  Ref<IVariableNameSpace> found = FVariableNamespace->ResolveNamespace(name);
  if (!found) return nullptr;
  FState.ResolvedNamespace = found;
  return Make<TVariableNamespaceDescriptor>(found, FExpansion, FMaskPasswords);
}

Ref<IVariableDescriptor> TVarLensResolver::ResolveVariable(TextView name) {
  const Ref<IVariableNameSpace>& start =
      FState.ResolvedNamespace ? FState.ResolvedNamespace : FVariableNamespace;
  Ref<IVariable> variable = start->ResolveVariable(name);
  if (!variable) return nullptr;
  auto found = Make<TVariableDescriptor>(variable, FExpansion, FMaskPasswords);
  FState.PrevDescriptor = found;
  return found;
}

Ref<IDescriptor> TVarLensResolver::ResolveMember(TextView name) {
  Ref<IDescriptor> member = FState.PrevDescriptor ? FState.PrevDescriptor->TryGetMember(name) : nullptr;
  if (member) FState.PrevDescriptor = member;
  return member;
}

void TVarLensResolver::PushState() { FStack.push_back(std::exchange(FState, {})); }

void TVarLensResolver::PopState() {
  FState = std::move(FStack.back());
  FStack.pop_back();
}

}  // namespace Orvane
