#pragma once

#include "Runtime/ClassInfo.h"
#include "Runtime/DispatchWrapper.h"

namespace Orvane {

// What actions of packages send to each other: a name, and a text whose meaning goes with it.
class TPMCustomActionMessageImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMCustomActionMessageImpl>& c) {
    using T = TPMCustomActionMessageImpl;
    c.Method(u"Get_Name", &T::GetName).Method(u"Set_Name", &T::SetName);
    c.Method(u"Get_Params", &T::GetParams).Method(u"Set_Params", &T::SetParams);
  }
  explicit TPMCustomActionMessageImpl(Text name) : FName(std::move(name)) {}

  const Text& GetName() const { return FName; }
  void SetName(const Text& value) { FName = value; }
  const Text& GetParams() const { return FParams; }
  void SetParams(const Text& value) { FParams = value; }

private:
  Text FName, FParams;
};

}  // namespace Orvane
