#include "Core/Utils/Values/PropertyText.h"

namespace Orvane {

Text GetPropAsString(const TObject& instance, const Property* property) {
  return property && property->Kind() != TypeKind::Class ? property->GetText(instance) : Text();
}

void SetPropAsString(TObject& instance, const Property* property, TextView text) {
  if (property) property->SetText(instance, text);
}

std::vector<const Property*> GetPropertyList(const TObject& instance, bool sorted) {
  const ClassInfo& type = instance.GetClass();
  std::vector<const Property*> properties = sorted ? type.Properties() : type.PropertiesAsDeclared();
  std::erase_if(properties, [](const Property* property) { return !property->IsPublished(); });
  return properties;
}

bool IsBoolType(const TypeInfo& type) {
  return type.Kind == TypeKind::Enumeration && type.Members == &EnumInfo::Of<bool>();
}

Text TValueUtils::ValueToString(const Variant& value) {
  return value.IsObject() ? ObjectToText(value.ToObject().Get()) : ValueType<Variant>::ToText(value);
}

}  // namespace Orvane
