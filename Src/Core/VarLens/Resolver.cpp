#include "Core/VarLens/Resolver.h"

#include "Core/VarLens/RootDescriptor.h"
#include "Core/VarLens/VariableDescriptors.h"

namespace Orvane {

Ref<TBaseDescriptor> TVarLensResolver::Resolve(TextView name, TVarLensASTNodeType& kind) {
  using enum TVarLensASTNodeType;
  const TVarLensASTNodeType expected = kind;
  Ref<TBaseDescriptor> found;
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

Ref<TBaseDescriptor> TVarLensResolver::ResolveObject(TextView name) {
  Ref<TBaseDescriptor> object = Make<TRootDescriptor>(FProject)->TryGetMember(name);
  if (object) FState.PrevDescriptor = object;
  return object;
}

Ref<TBaseDescriptor> TVarLensResolver::ResolveNamespace(TextView name) {
  Ref<TVariableNamespace> found = FVariableNamespace->ResolveNamespace(name);
  if (!found) return nullptr;
  FState.ResolvedNamespace = found;
  return Make<TVariableNamespaceDescriptor>(found, FExpansion);
}

Ref<IVariableDescriptor> TVarLensResolver::ResolveVariable(TextView name) {
  const Ref<TVariableNamespace>& start =
      FState.ResolvedNamespace ? FState.ResolvedNamespace : FVariableNamespace;
  Ref<IVariable> variable = start->ResolveVariable(name);
  if (!variable) return nullptr;
  auto found = Make<TVariableDescriptor>(variable, FExpansion);
  FState.PrevDescriptor = found;
  return found;
}

Ref<TBaseDescriptor> TVarLensResolver::ResolveMember(TextView name) {
  Ref<TBaseDescriptor> member = FState.PrevDescriptor ? FState.PrevDescriptor->TryGetMember(name) : nullptr;
  if (member) FState.PrevDescriptor = member;
  return member;
}

void TVarLensResolver::PushState() { FStack.push_back(std::exchange(FState, {})); }

void TVarLensResolver::PopState() {
  FState = std::move(FStack.back());
  FStack.pop_back();
}

}  // namespace Orvane
