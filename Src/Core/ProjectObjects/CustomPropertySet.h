#pragma once

#include "Core/ProjectObjects/PropertySet.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/Values/PropertyStore.h"

namespace Orvane {

// A type of property sets that a package defines.
struct TPropertySetDef {
  Text TypeName;
  std::vector<TPropertyDef> Properties;
  Text SerializeName() const;
};

// A property set of such a type. Its values are in a store, not in published properties.
class TPMCustomPropertySetObject : public TPMPropertySetObject,
                                   public ISerializeAs,
                                   public ICustomPropertyObject {
public:
  static void Describe(ClassBuilder<TPMCustomPropertySetObject>& c);

  void Setup(const TPropertySetDef& definition);
  void ReloadDefinition();  // the package has changed it: values stay, by their names
  TPropertyStore& GetPropertyStore() const { return *FStore; }

  Text TypeName() const override { return FTypeName; }
  void Reset() override {}  // the values last from run to run
  bool HasProperty(const Text& name) const override { return TPMPropertySetObject::HasProperty(name); }
  Text GetPropertyAsString(const Text& name, bool raiseExceptions = false) const override;
  void SetPropertyAsString(const Text& name, const Text& value, bool raiseExceptions = false) override;
  bool CanAcceptValue(const Text& name, const Text& value, Text& typeName) const override;
  Text ToStored(const Text& name, const Text& value) const override;
  Text FromStored(const Text& stored) const override;
  std::vector<Text> GetMemberNames() const override;
  Text ToString() const override { return {}; }

  Text GetSerializeAs() const override { return TPropertySetDef{FTypeName}.SerializeName(); }
  void SetSerializeAs(TextView name) override;  // which tells the type where a file names none
  bool UpdateProperty(const Text& name, const Text& value) override;
  void WriteProperties(ICustomPropertyWriter& writer) const override;

protected:
  int FindValue(TextView name) const override { return FStore->GetIDOfName(name); }
  Variant GetValue(int number) const override;
  void SetValue(int number, const Variant& value) override { (*FStore)[number].SetValue(value); }

private:
  void SetTypeName(const Text& value);
  std::vector<TStoredValue> GetStoredValues() const;
  TStoreProperty* FindProperty(const Text& name, bool raiseExceptions) const;

  Text FTypeName;
  Ref<TPropertyStore> FStore = Make<TPropertyStore>();
};

}  // namespace Orvane
