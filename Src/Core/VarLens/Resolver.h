#pragma once

#include "Core/Variables/VariableExpander.h"
#include "Core/VarLens/Interfaces.h"
#include "Core/VarLens/ReferableObjects.h"

namespace Orvane {

// Looks names up among the objects of a project, and from a namespace outward.
class TVarLensResolver : public IObjectTypeResolver {
public:
  // The expansion, by which the variables will be read, has to outlive all that is found.
  TVarLensResolver(const Ref<TVariableNamespace>& variableNamespace, const Ref<IReferableProject>& project,
                   const TVariableExpansion& expansion)
      : FVariableNamespace(variableNamespace), FProject(project), FExpansion(expansion) {}

  Ref<TBaseDescriptor> Resolve(TextView name, TVarLensASTNodeType& kind) override;
  Ref<IVariableDescriptor> ResolveVariable(TextView name) override;
  Ref<TBaseDescriptor> ResolveMember(TextView name) override;
  void PushState() override;
  void PopState() override;

private:
  struct TState {
    Ref<TVariableNamespace> ResolvedNamespace;
    Ref<TBaseDescriptor> PrevDescriptor;
  };
  Ref<TBaseDescriptor> ResolveObject(TextView name);
  Ref<TBaseDescriptor> ResolveNamespace(TextView name);

  const Ref<TVariableNamespace> FVariableNamespace;
  const Ref<IReferableProject> FProject;
  const TVariableExpansion& FExpansion;
  TState FState;
  std::vector<TState> FStack;
};

}  // namespace Orvane
