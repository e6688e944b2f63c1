#include "Core/Options/OptionsObject.h"

#include "Core/Utils/Values/PropertyText.h"

namespace Orvane {
namespace {

std::vector<const Property*> StoredProperties(const TPMOptionsObject& options) {
  std::vector<const Property*> properties = options.GetClass().PropertiesAsDeclared();
  std::erase_if(properties, [&](const Property* each) {
    return !each->IsPublished() || !each->CanWrite() || !each->IsStored(options);
  });
  return properties;
}

// Enumerations are stored by number, sets and lists as texts.
bool IsStoredAsText(const Property& property) {
  switch (property.Kind()) {
    case TypeKind::Integer:
    case TypeKind::Int64:
    case TypeKind::Float:
    case TypeKind::Enumeration: return false;
    default: return true;
  }
}

// Whether a number is one of the type: that of a member, or one that isn't too large.
bool IsTaken(const Property& property, const Variant& value) {
  if (!value.IsInteger()) return true;
  const EnumInfo* members = property.Type().Members;
  const int64_t number = value.ToInt();
  return members ? number >= 0 && number < members->Count() : WhatItMustBe(property, value.ToText()).empty();
}

bool CheckMembers(const Property& property, const TPMOptionsStore& reader) {
  const bool isSet = property.Kind() == TypeKind::Set;
  if (!isSet || WhatItMustBe(property, reader.ReadString(property.Name(), {})).empty()) return true;
  reader.Refuse(property.Name());
  return false;
}

}  // namespace

std::atomic<TCryptoAlgorithm> TPMOptionsObject::DefaultCryptoAlgorithm = TCryptoAlgorithm::Blowfish;

const TOptionInfo& TPMOptionsObject::GetInfo() const {
  if (!FInfo) throw Exception(Concat({u"The options of ", GetClass().Name(), u" are not registered"}));
  return *FInfo;
}

void TPMOptionsObject::LoadOptions(TPMOptionsStore& reader) {
  // Loading again must begin with the values of a new object, not with the last ones.
  Ref<TObject> fresh = FKnown ? GetClass().Create() : Ref<TObject>(this);
  for (const Property* property : StoredProperties(*this)) {
    try {
      LoadOption(reader, *property, *fresh);
    } catch (const Exception& error) {
      throw Exception(Concat(
          {property->Name(), u" of the options \"", GetInfo().Name, u"\" can't be read: ", error.Message()}));
    }
  }
}

void TPMOptionsObject::LoadOption(TPMOptionsStore& reader, const Property& property, const TObject& fresh) {
  const Text& name = property.Name();
  const EnumInfo* members = property.Kind() == TypeKind::Enumeration ? property.Type().Members : nullptr;
  if (members && TextToMember(*members, reader.ReadString(name, {}))) {  // people write names
    property.SetText(*this, reader.ReadString(name, {}));
  } else if (!IsStoredAsText(property)) {
    const Variant fallback = property.GetValue(fresh), value = reader.ReadValue(name, fallback);
    const bool isTaken = value == fallback || IsTaken(property, value);
    property.SetValue(*this, isTaken ? value : fallback);
    if (!isTaken) reader.Refuse(name);
  } else if (!reader.ValueExists(name) || !CheckMembers(property, reader)) {
    property.SetText(*this, property.GetText(fresh));
  } else {
    const Text text = reader.ReadString(name, {});
    property.SetText(*this, property.IsEncrypted() ? DecryptString(text, property.EncryptionKey()) : text);
  }
}

void TPMOptionsObject::SaveOptions(TPMOptionsStore& writer) const {
  for (const Property* property : StoredProperties(*this)) {
    if (!IsStoredAsText(*property)) {
      writer.WriteValue(property->Name(), property->GetValue(*this));
    } else {
      Text text = property->GetText(*this);
      writer.WriteString(property->Name(),
                         property->IsEncrypted() ? EncryptString(text, property->EncryptionKey()) : text);
    }
  }
}

bool TPMOptionsObject::IsModified() const {
  if (!FKnown) return false;
  try {
    return Written().ToBytes() != FKnown->ToBytes();
  } catch (const std::exception&) {
    return true;  // saving will tell what is wrong
  }
}

Text TPMOptionsObject::WhereToSet(TextView property) const {
  const TOptionInfo& info = GetInfo();
  return Concat({property, u" in section [", info.OptionKey, u"] of ", TOptionsFile::Of(info.OptionType).Path()});
}

Text TPMOptionsObject::EncryptString(TextView text, TextView key) {
  return key.empty() ? TCryptoUtils::EncryptString(DefaultCryptoAlgorithm, text)
                     : TCryptoUtils::EncryptStringWithKey(DefaultCryptoAlgorithm, text, key);
}

Text TPMOptionsObject::DecryptString(TextView text, TextView key) {
  auto decrypt = [&](TCryptoAlgorithm algorithm) {
    return key.empty() ? TCryptoUtils::DecryptString(algorithm, text)
                       : TCryptoUtils::DecryptStringWithKey(algorithm, text, key);
  };
  try {
    return decrypt(DefaultCryptoAlgorithm);
  } catch (const ECryptoError&) {
    // The user has chosen another algorithm since, without the rights to change the machine's settings.
    return decrypt(TCryptoAlgorithm::Blowfish);
  }
}

IniDocument TPMOptionsObject::Written() const {
  TOptionsFile written;
  Ref<TPMOptionsStore> writer = Make<TPMOptionsStore>(GetInfo().OptionType, written);
  writer->SetKey(GetInfo().OptionKey);
  SaveOptions(*writer);
  return written.Read([](const IniDocument& settings) { return settings; });
}

void TPMOptionsObject::Load(TPMOptionsStore& store) {
  const TOptionInfo& info = GetInfo();
  FWasUpgraded = !store.HasKey(info.OptionKey) && store.HasKey(info.OldVersionOptionKey);
  store.SetKey(FWasUpgraded ? info.OldVersionOptionKey : info.OptionKey);
  LoadOptions(store);
  FKnown = Written();
}

// Only values that were changed here replace those that others may have saved meanwhile. Names that nobody
// knows stay: they may belong to another version.
void TPMOptionsObject::MergeInto(IniDocument& settings, const IniDocument& written) const {
  const TOptionInfo& info = GetInfo();
  if (FWasUpgraded) settings.EraseSection(info.OldVersionOptionKey);
  RepeatChanges(*FKnown, written, settings);
  ForEachValue(written, [&](const Text& section, const Text& name) {
    if (!settings.ValueExists(section, name))
      settings.WriteString(section, name, written.ReadWritten(section, name));
  });
}

}  // namespace Orvane
