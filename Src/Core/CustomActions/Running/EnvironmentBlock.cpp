#include "Core/CustomActions/Running/EnvironmentBlock.h"

namespace Orvane {

void TCustomEnvironmentBlock::Describe(ClassBuilder<TCustomEnvironmentBlock>& c) {
  using T = TCustomEnvironmentBlock;
  c.Method(u"Clear", &T::Clear).Method(u"LoadCurrentEnvironmentBlock", &T::LoadCurrentEnvironmentBlock);
  c.Method(u"AddOrSet", &T::AddOrSet).Method(u"RemoveVariable", &T::RemoveVariable);
  c.Method(u"PrivateGetEnvironmentVars", &T::GetEnvironmentVars);
  c.Method(u"PrivateGetIsAltered", &T::GetIsAltered);
}

void TCustomEnvironmentBlock::Clear() {
  FIsAltered = true;
  FBlock.Clear();
}

void TCustomEnvironmentBlock::LoadCurrentEnvironmentBlock() {
  FIsAltered = true;
  FBlock.LoadCurrentEnvironmentBlock();
}

void TCustomEnvironmentBlock::AddOrSet(const Text& name, const Text& value) {
  FIsAltered = true;
  FBlock.AddOrSet(name, value);
}

void TCustomEnvironmentBlock::RemoveVariable(const Text& name) {
  FBlock.RemoveVariable(name);
  FIsAltered = true;
}

Ref<TStrings> TCustomEnvironmentBlock::GetEnvironmentVars() const {
  auto values = Make<TStrings>();
  values->SetText(FBlock.GetEnvironmentBlockText());
  return values;
}

void TCustomEnvironmentBlock::SetEnvironment(const Ref<TStrings>& values) { FBlock.ApplyValues(*values); }

}  // namespace Orvane
