#pragma once

#include "Core/Variables/Variable.h"

namespace Orvane {

// Stands for a variable of another namespace: the same settings and the same value, seen from here. Text is read as the
// variable's own namespace sees it; all else that a macro refers to is looked up from the proxy's.
class TVariableProxy : public IVariable {
public:
  explicit TVariableProxy(const Ref<IVariable>& variable);

  bool GetIsProxy() const override { return true; }
  Ref<IVariable> Clone() const override;
  Ref<TSerializableObject> GetImplementation() override { return FVariable->GetImplementation(); }

  using IVariable::GetAsVariant;
  Variant GetAsVariant(const TVariableExpanderFunc& expander, IVariableAntiRecursion& antiRecursion,
                       bool raiseExceptions) const override {
    return FVariable->GetAsVariant(expander, antiRecursion, raiseExceptions);
  }
  Text GetAsString() const override { return FVariable->GetAsString(); }
  Text GetAsString(IVariableAntiRecursion& antiRecursion, bool raiseExceptions) const override {
    return FVariable->GetAsString(antiRecursion, raiseExceptions);
  }
  Text GetAsString(const TVariableExpanderFunc& expander, IVariableAntiRecursion& antiRecursion,
                   bool raiseExceptions) const override {
    return FVariable->GetAsString(expander, antiRecursion, raiseExceptions);
  }
  void SetAsVariant(const Variant& value) override { FVariable->SetAsVariant(value); }
  void SetAsString(const Text& value) override { FVariable->SetAsString(value); }
  Text Append(const Text& separator, const Variant& value) override { return FVariable->Append(separator, value); }
  using IVariable::Reset;
  void Reset(const TVariableExpanderFunc& expander, IVariableAntiRecursion& antiRecursion,
             bool raiseExceptions) override {
    FVariable->Reset(expander, antiRecursion, raiseExceptions);
  }

private:
  const Ref<IVariable> FVariable;
};

}  // namespace Orvane
