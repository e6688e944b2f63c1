#include "Core/Variables/TargetParamValues.h"

#include <algorithm>

namespace Orvane {

void TTargetParamValue::Describe(ClassBuilder<TTargetParamValue>& c) {
  c.Base<TSerializableObject>().StoredAs(u"target.argvalue");
  c.Published(u"VariableName", &TTargetParamValue::FVariableName);
  c.Published(u"Value", &TTargetParamValue::FValue);
  c.Published(u"OutVariableName", &TTargetParamValue::FOutVariableName);
  c.Help({u"VariableName=The parameter",
          u"Value=What it gets",
          u"OutVariableName=A variable that gets the value of the parameter at the end"});
}

void TTargetParamValueList::Describe(ClassBuilder<TTargetParamValueList>& c) {
  c.Base<TSerializableObject>().StoredAs(u"target.argvalues");
}

void TTargetParamValueList::Remove(const TTargetParamValue& value) {
  std::erase_if(FList, [&](auto& each) { return each == &value; });
}

int32_t TTargetParamValueList::IndexOfName(TextView name) const {
  auto found = std::ranges::find(FList, name, [](auto& each) -> TextView { return each->GetVariableName(); });
  return found == FList.end() ? -1 : int32_t(found - FList.begin());
}

void TTargetParamValueList::GetChildren(const TSerializeChildProc& proc) const {
  for (auto& value : FList) proc(value);
}

void TTargetParamValueList::AddChildObject(const Ref<TSerializableObject>& child) {
  if (auto value = Cast<TTargetParamValue>(child)) Add(value);
}

}  // namespace Orvane
