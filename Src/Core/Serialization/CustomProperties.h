#pragma once

#include "Core/Serialization/Forward.h"
#include "Core/Utils/Values/PropertyStore.h"
#include "Runtime/Enumeration.h"

namespace Orvane {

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
  // False: the text says nothing to the type of the property.
  virtual bool UpdateProperty(const Text& name, const Text& value) = 0;
  virtual bool HasProperty(const Text& name) const = 0;
  virtual void WriteProperties(ICustomPropertyWriter& writer) const = 0;
};

}  // namespace Orvane
