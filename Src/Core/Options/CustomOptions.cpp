#include "Core/Options/CustomOptions.h"

#include <algorithm>

namespace Orvane {
namespace {

// Stands for a line break in the values of these sets, inside what is enciphered too.
constexpr TextView CustomLineBreak = u"##_1310_##";

// The value that stands for a stored one that can't be read.
Variant ValueOfUnreadable(TPMUserActionPropertyType type) {
  switch (type) {
    case TPMUserActionPropertyType::ptInteger: return 0;
    case TPMUserActionPropertyType::ptBoolean: return true;
    case TPMUserActionPropertyType::ptDateTime: return Now();
    case TPMUserActionPropertyType::ptDouble: return 0.0;
    default: return u"";
  }
}

}  // namespace

void TPMUserOptionsObject::LoadOptions(TPMOptionsStore& reader) {
  for (const TPropertyDef& def : GetInfo().Properties) {
    TStoreProperty* property = FPropertyStore->Find(def.Name);
    if (property) property->Reset();
    else FPropertyStore->Add(def);
  }
  for (TStoreProperty& property : *FPropertyStore) {
    if (!reader.ValueExists(property.Name())) continue;
    Variant value = reader.ReadValue(property.Name(), ValueOfUnreadable(property.Type()));
    if (value.IsText()) {
      Text text = property.IsEncrypted() ? DecryptString(value.ToText()) : value.ToText();
      value = ReplaceAll(text, CustomLineBreak, CrLf);
    }
    property.SetValue(value);
  }
}

void TPMUserOptionsObject::SaveOptions(TPMOptionsStore& writer) const {
  for (const TStoreProperty& property : *FPropertyStore) {
    Variant value = property.GetValue();
    if (value.IsText()) {
      Text text = ReplaceAll(value.ToText(), CrLf, CustomLineBreak);
      value = property.IsEncrypted() ? EncryptString(text) : text;
    }
    writer.WriteValue(property.Name(), value);
  }
}

bool TPMUserOptionsObject::IsModified() const {
  Ref<TPMOptionsStore> reader = NewOptionsReader(GetInfo().OptionType);
  reader->SetKey(GetInfo().OptionKey);
  auto isStored = [&](const TStoreProperty& property) { return reader->ValueExists(property.Name()); };
  return !std::ranges::all_of(*FPropertyStore, isStored) || TPMOptionsObject::IsModified();
}

}  // namespace Orvane
