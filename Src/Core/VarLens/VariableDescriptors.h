#pragma once

#include "Core/Variables/VariableNamespace.h"
#include "Core/VarLens/Descriptor.h"

namespace Orvane {

// A variable as the owner of what follows its name. A reference to it alone is for the engine, which also
// knows formats, defaults and references in the value.
class TVariableDescriptor : public IVariableDescriptor {
public:
  // The expansion has to outlive it.
  TVariableDescriptor(const Ref<IVariable>& variable, const TVariableExpansion& expansion)
      : FVariable(variable), FExpansion(expansion) {}

  Text GetObjectTypeName() const override { return u"variable"; }
  Text GetReturnTypeName() const override;
  Text GetDescription() const override { return FVariable->GetComment(); }
  std::vector<Text> GetMemberNames() const override;
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;
  Variant GetValue() const override;

  Ref<IVariable> Variable() const override { return FVariable; }
  Text GetVariableName() const override { return FVariable->GetName(); }
  TVariableScope GetVariableScope() const override { return FVariable->GetVariableScope(); }
  bool GetUseDefault() const override { return FUseDefault; }
  void SetUseDefault(bool value) override { FUseDefault = value; }

private:
  const Ref<IVariable> FVariable;
  const TVariableExpansion& FExpansion;
  bool FUseDefault = false;
};

class TVariableNamespaceDescriptor : public TBaseDescriptor {
public:
  TVariableNamespaceDescriptor(const Ref<TVariableNamespace>& variableNamespace,
                               const TVariableExpansion& expansion)
      : FVariableNamespace(variableNamespace), FExpansion(expansion) {}

  const Ref<TVariableNamespace>& VariableNamespace() const { return FVariableNamespace; }
  Text GetObjectTypeName() const override { return u"namespace"; }
  std::vector<Text> GetMemberNames() const override;
  Ref<TBaseDescriptor> TryGetMember(TextView name) override;  // its own variables alone
  Variant GetValue() const override;                      // there is none: it raises

private:
  const Ref<TVariableNamespace> FVariableNamespace;
  const TVariableExpansion& FExpansion;
};

}  // namespace Orvane
