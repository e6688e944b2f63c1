/*
 * Moves the properties of a store to and from the form that files hold, with secrets enciphered.
 * Texts that can't be used are kept with the object under their prefixed names, and come back at
 * the next save.
 */
#include "Core/Serialization/CustomProperties.h"

#include "Core/Serialization/StoredProject.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

std::vector<TStoredValue> GetStoredValues(const TSerializableObject& object, const TPropertyStore& store,
                                          const TSecretProc& encipher) {
  std::vector<TStoredValue> values;
  for (auto& property : store) {
    const Text text = property.GetText();
    // A kept text is already in its stored form, so it is written as it is and not enciphered
    // again.
    const Text* unused = object.FindUnusedText(Concat({CustomPropertyPrefix, property.Name()}), text);
    const bool isSecret = !unused && property.IsEncrypted() && !text.empty();
    values.push_back({property.Name(), StoredTypeOf(property),
                      unused ? *unused : isSecret ? encipher(property, text) : text,
                      unused || property.MustStore()});
  }
  return values;
}

std::vector<TStoredValue> TakeStoredValues(TSerializableObject& object, std::vector<TStoredValue> values) {
  for (auto& unused : object.TakeUnusedTexts(CustomPropertyPrefix)) {
    Text name(WithoutCustomPrefix(unused.Name));
    // A value that the store has given wins over a kept text of the same name.
    if (!FindNamed(values, name, &TStoredValue::Name))
      values.push_back({std::move(name), TCustomPropType::ptString, unused.Stored, true});
  }
  return values;
}

bool SetStoredValue(TSerializableObject& object, TPropertyStore& store, const Text& name, const Text& stored,
                    const TSecretProc& decipher) {
  TStoreProperty* property = store.Find(name);
  const Text storedName = Concat({CustomPropertyPrefix, property ? property->Name() : name});
  if (!property) {
    object.KeepUnusedText({storedName, stored});
    return true;
  }
  Text value;
  try {
    value = stored.empty() ? Text() : decipher(*property, stored);
  } catch (const Exception&) {
    // Emptied first, because the text that the property has afterwards is recorded with the unread
    // secret.
    property->SetText({});
    TStoredProject::KeepUnreadSecret(&object, storedName, stored, property->GetText());
    return true;
  }
  const bool isTaken = property->SetText(value);
  // The present text is kept beside the refused one: FindUnusedText gives the latter back only
  // while the property still has the former.
  if (!isTaken) object.KeepUnusedText({storedName, stored, property->GetText()});
  return isTaken;
}

}  // namespace Orvane
