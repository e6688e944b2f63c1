#include "Core/ProjectObjects/CustomPropertySet.h"

#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/Utils/Crypto/CryptoUtils.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Utils/Strings/StringChecks.h"

namespace Orvane {
namespace {

// Older files have secrets as they are.
constexpr TextView EncipheredMark = u"{enciphered}";
// Whatever the project has: sets are copied to others.
constexpr auto SecretsAlgorithm = TCryptoAlgorithm::AES256;

}  // namespace

Text TPropertySetDef::SerializeName() const {
  Text name = LowerAscii(TypeName);
  std::erase_if(name, [](char16_t c) { return c == u' ' || c == u'.'; });
  return u"propertyset." + name;
}

void TPMCustomPropertySetObject::Describe(ClassBuilder<TPMCustomPropertySetObject>& c) {
  c.Base<TPMPropertySetObject>();
  c.Published(u"CustomPropertySetTypeName", &TPMCustomPropertySetObject::FTypeName,
              &TPMCustomPropertySetObject::SetTypeName);
}

void TPMCustomPropertySetObject::Setup(const TPropertySetDef& definition) {
  FStore = Make<TPropertyStore>();
  for (auto& property : definition.Properties) FStore->Add(property);
  FTypeName = definition.TypeName;
}

void TPMCustomPropertySetObject::ReloadDefinition() {
  if (!PropertySetTypeRegistry()->GetUserPropertySetDef(FTypeName)) return;  // nobody defines it now
  const auto values = TakeStoredValues(*this, GetStoredValues());
  SetTypeName(Text(FTypeName));
  for (auto& value : values) UpdateProperty(value.Name, value.Value);
}

void TPMCustomPropertySetObject::SetTypeName(const Text& value) {
  FTypeName = value;
  if (auto* definition = PropertySetTypeRegistry()->GetUserPropertySetDef(value))
    Setup(*definition);
}

void TPMCustomPropertySetObject::SetSerializeAs(TextView name) {
  if (auto* definition = PropertySetTypeRegistry()->GetUserPropertySetDefByStoredName(name))
    Setup(*definition);
}

TStoreProperty* TPMCustomPropertySetObject::FindProperty(const Text& name, bool raiseExceptions) const {
  TStoreProperty* property = FStore->Find(name);
  if (!property && raiseExceptions)
    throw EPropertySetException(Concat({u"Property :", name, u" not found on PropertySet : ", GetName()}));
  return property;
}

Text TPMCustomPropertySetObject::GetPropertyAsString(const Text& name, bool raiseExceptions) const {
  const TStoreProperty* property = FindProperty(name, raiseExceptions);
  const Text value = property ? property->GetText() : Text();
  if (property && property->IsEncrypted()) TSecretsInSight::Add(value);
  return value;
}

Variant TPMCustomPropertySetObject::GetValue(int number) const {
  const TStoreProperty& property = (*FStore)[number];
  if (property.IsEncrypted()) TSecretsInSight::Add(property.GetValue());
  return property.GetValue();
}

Text TPMCustomPropertySetObject::ToStored(const Text& name, const Text& value) const {
  const TStoreProperty* property = FStore->Find(name);
  if (!property || !property->IsEncrypted() || value.empty()) return value;
  return Concat({EncipheredMark, TCryptoUtils::EncryptString(SecretsAlgorithm, value)});
}

Text TPMCustomPropertySetObject::FromStored(const Text& stored) const {
  if (!stored.starts_with(EncipheredMark)) return stored;
  return TCryptoUtils::DecryptString(SecretsAlgorithm, stored.substr(EncipheredMark.size()));
}

void TPMCustomPropertySetObject::SetPropertyAsString(const Text& name, const Text& value,
                                                     bool raiseExceptions) {
  std::lock_guard lock(FValuesLock);
  TStoreProperty* property = FindProperty(name, raiseExceptions);
  if (!property) return;
  if (property->IsEncrypted()) TSecretsInSight::Add(value);
  property->SetText(value);
}

bool TPMCustomPropertySetObject::UpdateProperty(const Text& name, const Text& value) {
  return SetStoredValue(*this, *FStore, name, value,
                        [this](auto&, auto& stored) { return FromStored(stored); });
}

bool TPMCustomPropertySetObject::CanAcceptValue(const Text& name, const Text& value, Text& typeName) const {
  typeName.clear();
  const TStoreProperty* property = FStore->Find(name);
  if (!property) return false;
  auto answer = [&](TextView type, bool accepts) { return typeName = type, accepts; };
  switch (property->Type()) {
    case TPMUserActionPropertyType::ptString:
    case TPMUserActionPropertyType::ptStrings: return answer(u"String", true);
    case TPMUserActionPropertyType::ptInteger: return answer(u"Integer", StrIsInt(value));
    case TPMUserActionPropertyType::ptBoolean: return answer(u"Boolean", value.empty() || StrIsBool(value));
    case TPMUserActionPropertyType::ptDateTime: return answer(u"DateTime", TryDateTime(value).has_value());
    case TPMUserActionPropertyType::ptDouble: return answer(u"Float", StrIsFloat(value));
  }
  return false;
}

std::vector<Text> TPMCustomPropertySetObject::GetMemberNames() const {
  std::vector<Text> names;
  for (auto& property : *FStore) names.push_back(property.Name());
  return names;
}

std::vector<TStoredValue> TPMCustomPropertySetObject::GetStoredValues() const {
  return Orvane::GetStoredValues(
      *this, *FStore, [this](auto& property, auto& text) { return ToStored(property.Name(), text); });
}

void TPMCustomPropertySetObject::WriteProperties(ICustomPropertyWriter& writer) const {
  for (auto& value : GetStoredValues())
    writer.WriteProperty(value.Name, value.Type, value.Value, value.MustStore);
}

}  // namespace Orvane
