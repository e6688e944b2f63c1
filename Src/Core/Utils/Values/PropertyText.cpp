#include "Core/Utils/Values/PropertyText.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

bool IsSetOf(const EnumInfo& members, TextView text) {
  try {
    TextToSet(members, text);
    return true;
  } catch (const Exception&) {
    return false;
  }
}

}  // namespace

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

bool IsDate(const Property& property) { return property.Type().Name == ValueType<TDateTime>::Info().Name; }

Text WhatItMustBe(const Property& property, TextView text) {
  const EnumInfo* members = property.Type().Members;
  auto names = [&] {
    std::vector<Text> all;
    for (int i = 0; i < members->Count(); i++) all.push_back(members->NameOf(i));
    return Join(all, u", ");
  };
  switch (property.Kind()) {
    case TypeKind::Integer:
    case TypeKind::Int64: return TryInt(text) ? Text() : Text(u"a whole number");
    case TypeKind::Float:
      if (TryDouble(text)) return {};
      if (!IsDate(property)) return u"a number";
      return TryDateTime(text) ? Text() : Text(u"a date such as 2024-01-31");
    case TypeKind::Enumeration:
      if (TextToMember(*members, text)) return {};
      return IsBoolType(property.Type()) ? Text(u"True or False") : u"one of " + names();
    case TypeKind::Set: return IsSetOf(*members, text) ? Text() : u"some of " + names();
    default: return {};
  }
}

Text TValueUtils::ValueToString(const Variant& value) {
  return value.IsObject() ? ObjectToText(value.ToObject().Get()) : ValueType<Variant>::ToText(value);
}

}  // namespace Orvane
