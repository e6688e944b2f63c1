#include "Core/ProjectObjects/CustomPropertySet.h"

#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Core/Serialization/StoredProject.h"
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
  const Ref<TPropertyStore> old = FStore;
  SetTypeName(Text(FTypeName));
  if (FStore == old) return;  // nobody defines it now
  for (auto& property : *old) UpdateProperty(property.Name(), property.GetText());
}

void TPMCustomPropertySetObject::SetTypeName(const Text& value) {
  FTypeName = value;
  if (auto* definition = PropertySetTypeRegistry()->GetUserPropertySetDef(value))
    Setup(*definition);
}

void TPMCustomPropertySetObject::SetSerializeAs(const Text& value) {
  if (auto* definition = PropertySetTypeRegistry()->GetUserPropertySetDefByStoredName(value))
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
  if (TStoreProperty* property = FindProperty(name, raiseExceptions)) property->SetText(value);
}

bool TPMCustomPropertySetObject::UpdateProperty(const Text& name, const Text& value) {
  TStoreProperty* property = FStore->Find(name);
  if (!property) return true;
  try {
    return property->SetText(FromStored(value));
  } catch (const ECryptoError&) {
    property->SetText({});
    TStoredProject::KeepUnreadSecret(this, name, value);
    return true;
  }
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

void TPMCustomPropertySetObject::WriteProperties(ICustomPropertyWriter& writer) const {
  const auto project = Cast<TStoredProject>(GetRootObject());
  for (auto& property : *FStore) {
    Text text = ToStored(property.Name(), property.GetText());
    const Text unread = text.empty() && project ? project->GetUnreadSecret(*this, property.Name()) : Text();
    const bool mustStore = property.MustStore() || !unread.empty();
    writer.WriteProperty(property.Name(), StoredTypeOf(property), unread.empty() ? text : unread, mustStore);
  }
}

}  // namespace Orvane
