#include "Core/BuiltInActions/Projects/ProjectParameters.h"

namespace Orvane {

void TProjectParameter::Describe(ClassBuilder<TProjectParameter>& c) {
  c.Base<TSerializableObject>().StoredAs(u"projectparameter");
  c.Published(u"Name", &TProjectParameter::Name);
  c.Published(u"StrValue", &TProjectParameter::Value);
  c.Published(u"OutOutVariableName", &TProjectParameter::OutVariableName);
  c.Published(u"Value", &TProjectParameter::FOldValue).NotStored();
  c.Help({u"Name=The variable of the included project",
          u"StrValue=What it gets",
          u"OutOutVariableName=A variable that gets its value at the end"});
}

void TProjectParameter::Loaded() {
  TSerializableObject::Loaded();
  if (!Value.empty() || FOldValue.IsEmpty()) return;
  Value = FOldValue.GetText();
  if (Value.ends_with(CrLf)) Value.resize(Value.size() - CrLf.size());
}

void TProjectParameterCollection::Describe(ClassBuilder<TProjectParameterCollection>& c) {
  c.Base<TSerializableObject>().StoredAs(u"projectparametercollection");
}

void TProjectParameterCollection::GetChildren(const TSerializeChildProc& proc) const {
  for (auto& parameter : FList) proc(parameter);
}

void TProjectParameterCollection::AddChildObject(const Ref<TSerializableObject>& child) {
  if (auto parameter = Cast<TProjectParameter>(child)) Add(parameter);
}

}  // namespace Orvane
