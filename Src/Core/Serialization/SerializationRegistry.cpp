/*
 * Keeps the process-wide tables that link classes with the names they are stored under, in both
 * directions. Registration fills them; a save looks up the name by class, and a reader looks up
 * the class by name, with former class names as a second way. The tables have no lock, so
 * registering must not overlap with lookups on other threads. A failed lookup gives an empty
 * value, and the caller decides whether to use the placeholder or to call ReportClassNotFound.
 */
#include "Core/Serialization/SerializationRegistry.h"

#include "Runtime/NameMap.h"

namespace Orvane {
namespace {

// NameOfOldClass puts this in front and FindClass takes it off again. Files hold names that begin
// with it, so those would no longer be found after a change.
constexpr TextView OldClassPrefix = u"old.";

struct StoredType {
  const ClassInfo* Class = nullptr;
  Text Id;
};

struct SerializationTables {
  // An entry here also marks a class as one that can be stored: FindClassByClassName refuses a
  // class without one. AddProxy makes no entry.
  std::unordered_map<const ClassInfo*, Text> SerializeNames;
  NameMap<StoredType> Types;  // by serialize name
  NameMap<const ClassInfo*> ClassAliases;
  const ClassInfo* Placeholder = nullptr;
  NameMap<TSerializationRegistry::TTypeConvertor> Conversions;
};
// Made at the first call, so registering works during static initialization too. It isn't
// destroyed at exit, so late lookups still find it.
SerializationTables& StoredClasses() {
  static auto& tables = *new SerializationTables;
  return tables;
}

// What stands under a name, or an empty value.
template <class Value> Value LookUp(const NameMap<Value>& table, TextView name) {
  auto found = table.find(name);
  return found == table.end() ? Value() : found->second;
}

TClassNotFoundProc ClassNotFoundProc;

Text ConversionKey(TextView oldTypeName, TextView newTypeName) {
  return Concat({oldTypeName, u"_", newTypeName});
}

}  // namespace

void TSerializationRegistry::Register(const ClassInfo& type, TextView serializeName, bool namesItself) {
  for (const Text& oldName : type.OldClassNames()) AddClassAlias(type, oldName);
  if (serializeName.empty()) serializeName = type.StoredName();
  if (serializeName.empty() && namesItself) serializeName = type.Name();
  if (serializeName.empty()) return;

  Text name = LowerAscii(serializeName);
  // Comes before the check for a duplicate. If "a" is taken, a second class is still saved as "a",
  // but readers make the first one, and the old stored names of the second are passed over.
  StoredClasses().SerializeNames[&type] = name;
  if (!StoredClasses().Types.emplace(name, StoredType{&type, {}}).second) return;
  // Unlike the emplace above, this assignment takes an old name away from a class that already had
  // it.
  for (const Text& oldName : type.OldStoredNames()) StoredClasses().Types[oldName] = {&type, {}};
}

void TSerializationRegistry::AddProxy(const ClassInfo& type, TextView serializeName, TextView id) {
  // A name that is taken raises here, while Register quietly keeps the first class.
  if (!StoredClasses().Types.emplace(LowerAscii(serializeName), StoredType{&type, Text(id)}).second)
    throw Exception(Concat({u"Serialization type name : ", serializeName, u" is already registered!"}));
}

void TSerializationRegistry::SetPlaceholder(const ClassInfo& type) { StoredClasses().Placeholder = &type; }
const ClassInfo* TSerializationRegistry::GetPlaceholder() { return StoredClasses().Placeholder; }

void TSerializationRegistry::UnregisterName(TextView serializeName) {
  auto found = StoredClasses().Types.find(serializeName);
  if (found != StoredClasses().Types.end()) StoredClasses().Types.erase(found);
}

void TSerializationRegistry::AddClassAlias(const ClassInfo& type, TextView oldClassName) {
  StoredClasses().ClassAliases[Text(oldClassName)] = &type;
}

void TSerializationRegistry::RegisterTypeConversion(TextView oldTypeName, TextView newTypeName,
                                                    TTypeConvertor convertor) {
  StoredClasses().Conversions[ConversionKey(oldTypeName, newTypeName)] = convertor;
}

Text TSerializationRegistry::NameOfOldClass(TextView className) {
  return Concat({OldClassPrefix, LowerAscii(className)});
}

// A registered name wins. Otherwise "old.tfoo" loses its first 4 characters, and "tfoo" is looked
// up as a class name.
const ClassInfo* TSerializationRegistry::FindClass(TextView serializeName) {
  auto& types = StoredClasses().Types;
  const auto found = types.find(serializeName);
  if (found != types.end()) return found->second.Class;
  const bool isOldClass = StartsText(serializeName, OldClassPrefix);
  return isOldClass ? FindClassByClassName(serializeName.substr(OldClassPrefix.size())) : nullptr;
}

const ClassInfo* TSerializationRegistry::FindClass(TextView serializeName, Text& id) {
  StoredType type = LookUp(StoredClasses().Types, serializeName);
  // Overwrites the caller's text even when nothing is found. The id is empty for a class that came
  // through Register.
  id = std::move(type.Id);
  return type.Class;
}

const ClassInfo* TSerializationRegistry::FindClassByClassName(TextView className) {
  // A former name goes before a present class name, so an alias can redirect a name that is in use
  // again.
  const ClassInfo* type = LookUp(StoredClasses().ClassAliases, className);
  if (!type) type = ClassInfo::FindByName(className);
  return type && StoredClasses().SerializeNames.contains(type) ? type : nullptr;
}

Text TSerializationRegistry::FindSerializeName(const ClassInfo& type) {
  auto found = StoredClasses().SerializeNames.find(&type);
  return found == StoredClasses().SerializeNames.end() ? Text() : found->second;
}

TSerializationRegistry::TTypeConvertor TSerializationRegistry::GetTypeConvertor(TextView oldTypeName,
                                                                                TextView newTypeName) {
  return LookUp(StoredClasses().Conversions, ConversionKey(oldTypeName, newTypeName));
}

Text TSerializationRegistry::GetClassAlias(TextView name) {
  const ClassInfo* type = LookUp(StoredClasses().ClassAliases, name);
  return type ? type->Name() : Text(name);
}

Text GetSerializeName(const TSerializableObject& object) {
  if (auto* named = dynamic_cast<const ISerializeAs*>(&object)) return named->GetSerializeAs();
  return TSerializationRegistry::FindSerializeName(object.GetClass());
}

bool IsOfUnknownClass(const TSerializableObject& object) {
  auto* placeholder = dynamic_cast<const IPlaceholder*>(&object);
  // Without a placeholder, only an object of exactly the base class counts; the addresses of the
  // descriptions are compared, so derived classes don't match.
  return placeholder ? placeholder->IsOfMissingType()
                     : &object.GetClass() == &ClassInfo::Of<TSerializableObject>();
}

void AssignClassNotFoundProc(TClassNotFoundProc proc) { ClassNotFoundProc = std::move(proc); }

void ReportClassNotFound(const Text& className, const Text& message) {
  // Returns normally if no host procedure is set or it answers false, so a caller must be able to
  // go on without the class.
  if (ClassNotFoundProc && ClassNotFoundProc(className)) throw ESerializableClassNotFound(className, message);
}

}  // namespace Orvane
