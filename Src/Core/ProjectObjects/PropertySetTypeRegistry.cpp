/*
 * Keeps one list of property set types, in which an entry has either a class of the engine or a
 * definition from a package. Registering and looking up both go through Find, which is how the
 * first type of a name wins. Types from packages are also entered in the serialization registry
 * under their stored names, and leave it when they are unregistered.
 */
#include "Core/ProjectObjects/PropertySetTypeRegistry.h"

#include "Core/Utils/CoreIoC.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {

// The result points into FTypes, so it must not be kept across a registration or removal, which
// may move the entries.
const TPMPropertySetTypeRegistry::Type* TPMPropertySetTypeRegistry::Find(TextView typeName) const {
  return FindNamed(FTypes, typeName, &Type::Name);
}

void TPMPropertySetTypeRegistry::RegisterPropertySetClass(const ClassInfo& type) {
  if (!Find(type.Title())) FTypes.push_back({type.Title(), &type, nullptr});
}

bool TPMPropertySetTypeRegistry::RegisterUserPropertySet(const TPropertySetDef& definition) {
  // Leaves before anything is serialized under the name, so a refused definition has no effect at
  // all.
  if (Find(definition.TypeName)) return false;
  FTypes.push_back({definition.TypeName, nullptr, std::make_unique<TPropertySetDef>(definition)});
  TSerializationRegistry::RegisterClass<TPMCustomPropertySetObject>(definition.SerializeName());
  return true;
}

void TPMPropertySetTypeRegistry::UnregisterUserPropertySet(TextView typeName) {
  // Only entries with a definition go; a class of the engine with this name stays.
  std::erase_if(FTypes, [&](auto& type) { return type.Definition && SameText(type.Name, typeName); });
  TSerializationRegistry::UnregisterName(TPropertySetDef{Text(typeName)}.SerializeName());
}

std::vector<Text> TPMPropertySetTypeRegistry::GetPropertySetTypes() const {
  std::vector<Text> names;
  for (auto& type : FTypes) names.push_back(type.Name);
  return names;
}

Ref<TPMPropertySetObject> TPMPropertySetTypeRegistry::CreatePropertySet(TextView typeName) const {
  const Type* type = Find(typeName);
  if (!type) return nullptr;
  // A class creates its own object. A package's type is a general object that gets its properties
  // from the definition in Setup.
  if (type->Class) return Cast<TPMPropertySetObject>(type->Class->Create());
  auto set = Make<TPMCustomPropertySetObject>();
  set->Setup(*type->Definition);
  return set;
}

// Null for the types of the engine too, as they have no definition. The definition has its own
// allocation, so the pointer outlives growth of FTypes, but not the removal of the type.
const TPropertySetDef* TPMPropertySetTypeRegistry::GetUserPropertySetDef(TextView typeName) const {
  const Type* type = Find(typeName);
  return type ? type->Definition.get() : nullptr;
}

const TPropertySetDef* TPMPropertySetTypeRegistry::GetUserPropertySetDefByStoredName(TextView name) const {
  auto isWanted = [&](const Type& type) {
    return type.Definition && SameText(type.Definition->SerializeName(), name);
  };
  const auto found = std::ranges::find_if(FTypes, isWanted);
  return found == FTypes.end() ? nullptr : found->Definition.get();
}

Ref<TPMPropertySetTypeRegistry> PropertySetTypeRegistry() {
  return TCoreIoC::Resolve<TPMPropertySetTypeRegistry>();
}

}  // namespace Orvane
