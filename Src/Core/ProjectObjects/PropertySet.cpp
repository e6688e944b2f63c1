/*
 * Reads and writes the published properties of an object by name: as text for actions and
 * references, and as numbered members for scripts. Names pass through HasProperty and FindValue,
 * so a property that is excluded or not published stays out of lists, references and script values
 * alike. A script turns a name into an id with GetIDOfName, then hands the id to Invoke or Put,
 * where ids below FirstValue are operations and the rest are values. TryGetProperty, the setters
 * by name and the script calls hold FValuesLock; GetPropertyAsString takes no lock itself.
 */
#include "Core/ProjectObjects/PropertySet.h"

#include "Core/Utils/Strings/StringChecks.h"
#include "Core/Utils/Values/PropertyText.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {
namespace {

// Must stay in the order of ScriptOperations: GetIDOfName returns a position in that array, and
// Invoke compares it with these numbers.
enum { opHasProperty, opGetPropertyAsString, opSetPropertyAsString, opGetPropertyList, opTypeName };
constexpr TextView ScriptOperations[] = {u"HasProperty", u"GetPropertyAsString", u"SetPropertyAsString",
                                         u"GetPropertyList", u"TypeName"};
// Five operations take the ids 0 to 4, so the property at position 3 of the class has the script
// id 8.
constexpr int FirstValue = int(std::size(ScriptOperations));

}  // namespace

void TPMPropertySetObject::Describe(ClassBuilder<TPMPropertySetObject>& c) { c.Base<TProjectObject>(); }

// The first call finds FInitialValues empty and records the values; each later call writes them
// back. Name is left out, so a reset never renames the object.
void TPMPropertySetObject::Reset() {
  std::lock_guard lock(FValuesLock);
  for (auto& [property, value] : FInitialValues) property->SetValue(*this, value);
  if (!FInitialValues.empty()) return;
  for (const Property* property : GetClass().Properties())
    if (property->IsPublished() && property->CanWrite() && property->Name() != u"Name")
      FInitialValues.emplace_back(property, property->GetValue(*this));
}

Text TPMPropertySetObject::GetPropertyAsString(const Text& name, bool raiseExceptions) const {
  // Has to come before HasProperty, which is false for excluded names too and would turn this
  // error into an empty text.
  if (FExcluded.Contains(name))
    throw EPropertySetException(Concat({u"Property ", name, u" is excluded from this property set."}));
  if (HasProperty(name)) return GetPropAsString(*this, GetClass().FindProperty(name));
  if (raiseExceptions)
    throw EPropertySetException(Concat({u"Object does not have a property named : ", name}));
  return {};
}

// An excluded name gives no value here instead of the exception, because HasProperty turns it down
// before GetPropertyAsString is reached.
std::optional<Text> TPMPropertySetObject::TryGetProperty(TextView name) const {
  std::lock_guard lock(FValuesLock);
  const Text property(name);
  return HasProperty(property) ? std::optional(GetPropertyAsString(property)) : std::nullopt;
}

void TPMPropertySetObject::SetPropertyAsString(const Text& name, const Text& value, bool) {
  // Invoke already holds this lock when it calls here, so the mutex has to be recursive.
  std::lock_guard lock(FValuesLock);
  if (HasProperty(name)) SetPropAsString(*this, GetClass().FindProperty(name), value);
}

// The type name is filled in even when the value is refused, so that a caller can say what was
// expected. It stays empty for unknown names, variants and enumerations that aren't Boolean.
bool TPMPropertySetObject::CanAcceptValue(const Text& name, const Text& value, Text& typeName) const {
  typeName.clear();
  if (!HasProperty(name)) return false;
  auto answer = [&](TextView type, bool accepts) { return typeName = type, accepts; };
  const TypeInfo& type = GetClass().PropertyNamed(name).Type();
  switch (type.Kind) {
    case TypeKind::Integer: return answer(u"Integer", TryInt32(value).has_value());
    case TypeKind::Int64: return answer(u"Int64", StrIsInt(value));
    case TypeKind::Char: return answer(u"Char", StrIsChr(value));
    case TypeKind::Float: return answer(u"Float", StrIsFloat(value));
    case TypeKind::String: return answer(u"String", true);
    case TypeKind::Enumeration:
      return IsBoolType(type) && answer(u"Boolean", value.empty() || StrIsBool(value));
    case TypeKind::Variant: return true;
    default: return false;
  }
}

// Hidden names are missing only here and in what is built on it; GetPropertyAsString still reads
// them.
std::vector<Text> TPMPropertySetObject::GetMemberNames() const {
  std::vector<Text> names;
  for (const Property* property : ::Orvane::GetPropertyList(*this, true))
    if (HasProperty(property->Name()) && !FHidden.Contains(property->Name()))
      names.push_back(property->Name());
  return names;
}

Text TPMPropertySetObject::GetPropertyList() const { return GetPropertyListEx(false); }

Text TPMPropertySetObject::GetPropertyListEx(bool excludeOptions) const {
  auto names = GetMemberNames();
  if (excludeOptions) std::erase_if(names, [&](const Text& name) { return IsOption(name); });
  return Join(names, u",");
}

// ---- For scripts ----

int TPMPropertySetObject::FindValue(TextView name) const {
  const Property* property = GetClass().FindProperty(name);
  // The number is the position among all properties of the class, so excluding one doesn't shift
  // the others.
  if (!property || !property->IsPublished() || FExcluded.Contains(name)) return -1;
  auto& properties = GetClass().Properties();
  return int(std::ranges::find(properties, property) - properties.begin());
}

Variant TPMPropertySetObject::GetValue(int number) const {
  return GetClass().Properties().at(size_t(number))->GetValue(*this);
}

void TPMPropertySetObject::SetValue(int number, const Variant& value) {
  GetClass().Properties().at(size_t(number))->SetValue(*this, value);
}

int TPMPropertySetObject::GetIDOfName(TextView name) {
  TextView operation = name;
  if (EndsText(name, u"ForScripting")) operation.remove_suffix(12);  // the operations have two names each
  // Operations are looked up first, so a property with the name of one can't be reached as a
  // value. "HasPropertyForScripting" loses its 12 last characters and gives 0; values are sought
  // under the full name.
  if (const int known = IndexOfText(ScriptOperations, operation); known >= 0) return known;
  int value = FindValue(name);
  return value < 0 ? UnknownName : FirstValue + value;
}

Variant TPMPropertySetObject::Invoke(int id, std::span<const Variant> arguments) {
  // Checks an argument only when an operation asks for it; surplus arguments are ignored.
  auto argument = [&](size_t number) {
    if (number >= arguments.size())
      throw EArgumentException(Concat({ScriptOperations[id], u" takes more arguments"}));
    return arguments[number].ToText();
  };
  std::lock_guard lock(FValuesLock);
  switch (id) {
    case opHasProperty: return HasProperty(argument(0));
    case opGetPropertyAsString: return GetPropertyAsString(argument(0), true);
    // The comma makes the call first and then returns an empty Variant, as the setter has no
    // result.
    case opSetPropertyAsString: return SetPropertyAsString(argument(0), argument(1), true), Variant();
    case opGetPropertyList: return GetPropertyList();
    case opTypeName: return TypeName();
    default: return GetValue(id - FirstValue);
  }
}

ScriptMember TPMPropertySetObject::KindOf(int id) {
  return id < FirstValue ? ScriptMember::Method : ScriptMember::Value;
}

void TPMPropertySetObject::Put(int id, const Variant& value, std::span<const Variant>) {
  if (id < FirstValue) throw EArgumentException(u"The member cannot be assigned to");
  std::lock_guard lock(FValuesLock);
  SetValue(id - FirstValue, value);
}

}  // namespace Orvane
