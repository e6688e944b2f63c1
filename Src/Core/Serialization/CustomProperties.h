#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Utils/Values/PropertyStore.h"
#include "Runtime/Enumeration.h"

namespace Orvane {

// Before the names of properties that no class declares, in files.
inline constexpr TextView CustomPropertyPrefix = u"as.";
inline bool IsCustomName(TextView name) { return StartsText(name, CustomPropertyPrefix); }
inline TextView WithoutCustomPrefix(TextView name) {
  return IsCustomName(name) ? name.substr(CustomPropertyPrefix.size()) : name;
}

enum class TCustomPropType { ptString, ptInteger, ptBoolean, ptDouble, ptDateTime, ptStrings };
inline void Describe(EnumBuilder<TCustomPropType>& e) {
  e.Members(u"ptString ptInteger ptBoolean ptDouble ptDateTime ptStrings");
}

// How files hold a property of a store. Booleans are texts there.
inline TCustomPropType StoredTypeOf(const TStoreProperty& property) {
  using enum TCustomPropType;
  static constexpr TCustomPropType types[] = {ptString, ptStrings, ptInteger, ptString, ptDateTime, ptDouble};
  return types[size_t(property.Type())];
}

// Writes properties that no class declares into a file.
class ICustomPropertyWriter {
public:
  virtual ~ICustomPropertyWriter() = default;
  // Some formats leave out what needs not be stored, because an object that is read has the value anyway.
  virtual void WriteProperty(const Text& name, TCustomPropType type, const Text& value, bool mustStore) = 0;
};

// An object with such properties beside the declared ones: its type is data, not a class.
class ICustomPropertyObject {
public:
  virtual ~ICustomPropertyObject() = default;
  // False: the text says nothing to the type of the property. The object keeps it for the next save then.
  virtual bool UpdateProperty(const Text& name, const Text& value) = 0;
  virtual bool HasProperty(const Text& name) const = 0;
  virtual void WriteProperties(ICustomPropertyWriter& writer) const = 0;
};

// What files hold of a property. Secrets are enciphered.
struct TStoredValue {
  Text Name;
  TCustomPropType Type;
  Text Value;
  bool MustStore;
};

// These are for objects that have such properties in a store. Each kind of them has its own way with secrets.
using TSecretProc = std::function<Text(const TStoreProperty& property, const Text& value)>;
std::vector<TStoredValue> GetStoredValues(const TSerializableObject& object, const TPropertyStore& store,
                                          const TSecretProc& encipher);
// Before the object gets another store: adds the texts that no property could take till now.
std::vector<TStoredValue> TakeStoredValues(TSerializableObject& object, std::vector<TStoredValue> values);
// Does what `UpdateProperty` promises. A property that the store no longer has is kept, too.
bool SetStoredValue(TSerializableObject& object, TPropertyStore& store, const Text& name, const Text& stored,
                    const TSecretProc& decipher);

}  // namespace Orvane
