#pragma once

#include "Core/VarLens/Interfaces.h"
#include "Core/Variables/VariableExpander.h"

namespace Orvane {

class TRootDescriptor;

// Looks names up among the objects of a project, and from a namespace outward.
class TVarLensResolver : public IObjectTypeResolver {
public:
  // The expansion, by which the variables will be read, has to outlive all that is found.
  TVarLensResolver(const Ref<IVariableNameSpace>& variableNamespace, const Ref<TRootDescriptor>& root,
                   const TVariableExpansion& expansion, bool maskPasswords)
      : FVariableNamespace(variableNamespace),
        FRootDescriptor(root),
        FExpansion(expansion),
        FMaskPasswords(maskPasswords) {}

  Ref<IDescriptor> Resolve(TextView name, TVarLensASTNodeType& kind) override;
  Ref<IVariableDescriptor> ResolveVariable(TextView name) override;
  Ref<IDescriptor> ResolveMember(TextView name) override;
  void PushState() override;
  void PopState() override;

private:
  struct TState {
    Ref<IVariableNameSpace> ResolvedNamespace;
    Ref<IDescriptor> PrevDescriptor;
  };
  Ref<IDescriptor> ResolveObject(TextView name);
  Ref<IDescriptor> ResolveNamespace(TextView name);

  const Ref<IVariableNameSpace> FVariableNamespace;
  const Ref<TRootDescriptor> FRootDescriptor;
  const TVariableExpansion& FExpansion;
  const bool FMaskPasswords;
  TState FState;
  std::vector<TState> FStack;
};

}  // namespace Orvane
