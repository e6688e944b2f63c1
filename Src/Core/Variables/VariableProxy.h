#pragma once

#include "Core/Variables/Variable.h"

namespace Orvane {

// Stands for a variable of another namespace: the same settings and the same value. The references in a macro
// are looked up from the proxy's namespace, but from the variable's own when the macro is read as text.
class TVariableProxy : public IVariable {
public:
  explicit TVariableProxy(const Ref<IVariable>& variable);

  bool GetIsProxy() const override { return true; }
  Ref<IVariable> Clone() const override;
  Ref<TSerializableObject> GetImplementation() override { return FVariable->GetImplementation(); }

  using IVariable::GetAsVariant;
  Variant GetAsVariant(const TVariableExpansion& expansion) const override {
    return FVariable->GetAsVariant(FromHere(expansion));
  }
  Text GetAsString() const override { return FVariable->GetAsString(); }
  Text GetAsString(const TVariableExpansion& expansion) const override {
    return FVariable->GetAsString(expansion);
  }
  void SetAsVariant(const Variant& value, const TValueTraits& traits = {}) override {
    FVariable->SetAsVariant(value, traits);
  }
  void SetAsString(const Text& value) override { FVariable->SetAsString(value); }
  void Append(const Text& separator, const Variant& value, const TValueTraits& traits = {}) override {
    FVariable->Append(separator, value, traits);
  }
  std::optional<TPlainText> GetPlainText(size_t lengthOfEnd = 0) const override {
    return FVariable->GetPlainText(lengthOfEnd);
  }
  std::optional<Text> GetOwnEntry() const override { return FVariable->GetOwnEntry(); }
  using IVariable::Reset;
  void Reset(const TVariableExpansion& expansion) override { FVariable->Reset(FromHere(expansion)); }
  void KeepGiven(TGiver by) override { FVariable->KeepGiven(by); }

private:
  TVariableExpansion FromHere(const TVariableExpansion& expansion) const;

  const Ref<IVariable> FVariable;
};

}  // namespace Orvane
