#include "Core/Variables/VariableProxy.h"

namespace Orvane {

TVariableProxy::TVariableProxy(const Ref<IVariable>& variable) : IVariable(StateOf(*variable)), FVariable(variable) {
  SetVariableScope(variable->GetVariableScope());
}

Ref<IVariable> TVariableProxy::Clone() const {
  auto copy = Make<TVariableProxy>(FVariable);
  copy->SetVariableScope(GetVariableScope());
  return copy;
}

}  // namespace Orvane
