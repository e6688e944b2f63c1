#include "Core/Variables/VariableProxy.h"

namespace Orvane {

TVariableProxy::TVariableProxy(const Ref<IVariable>& variable)
    : IVariable(StateOf(*variable)), FVariable(variable) {
  SetVariableScope(variable->GetVariableScope());
}

Ref<IVariable> TVariableProxy::Clone() const {
  auto copy = Make<TVariableProxy>(FVariable);
  copy->SetVariableScope(GetVariableScope());
  return copy;
}

TVariableExpansion TVariableProxy::FromHere(const TVariableExpansion& expansion) const {
  if (expansion.Expander) return expansion;
  auto expand = [this](bool, const Ref<TVariableNamespace>&, TVariableAntiRecursion& antiRecursion,
                       const Text& value, bool raiseExceptions) {
    return ExpandInNamespace({antiRecursion, raiseExceptions}, value);
  };
  return {expansion.AntiRecursion, expansion.RaiseExceptions, expand};
}

}  // namespace Orvane
