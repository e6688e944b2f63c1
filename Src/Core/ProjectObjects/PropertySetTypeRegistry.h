#pragma once

#include "Core/ProjectObjects/CustomPropertySet.h"
#include "Core/ProjectObjects/PropertySetService.h"

#include <memory>

namespace Orvane {

// The types of property sets: those of the engine, and those that packages define. Of two with one name the
// first counts. All are registered before projects are loaded; later, any thread may look them up. When a
// package is loaded again, nobody may do so meanwhile.
class TPMPropertySetTypeRegistry : public TObject {
public:
  void RegisterPropertySetClass(const ClassInfo& type);
  bool RegisterUserPropertySet(const TPropertySetDef& definition);  // whether it counts
  void UnregisterUserPropertySet(TextView typeName);

  std::vector<Text> GetPropertySetTypes() const;
  // These answer null for what isn't registered.
  Ref<TPMPropertySetObject> CreatePropertySet(TextView typeName) const;
  const TPropertySetDef* GetUserPropertySetDef(TextView typeName) const;
  const TPropertySetDef* GetUserPropertySetDefByStoredName(TextView name) const;  // "propertyset.mybuildpaths"

private:
  struct Type {
    Text Name;
    const ClassInfo* Class;  // null: defined by a package
    std::unique_ptr<TPropertySetDef> Definition;
  };
  const Type* Find(TextView typeName) const;

  std::vector<Type> FTypes;
};

Ref<TPMPropertySetTypeRegistry> PropertySetTypeRegistry();

}  // namespace Orvane
