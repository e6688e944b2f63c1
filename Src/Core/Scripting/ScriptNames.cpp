#include "Core/Scripting/ScriptNames.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/Exceptions.h"

#include <mutex>

namespace Orvane {

int TScriptNames::Set(TMember member) {
  std::lock_guard lock(FLock);
  auto [place, isNew] = FNumbers.try_emplace(member.Name, int(FMembers.size()));
  if (isNew) FMembers.push_back(std::move(member));
  else FMembers[size_t(place->second)] = std::move(member);
  return place->second;
}

int TScriptNames::SetValue(TextView name, const Variant& value) {
  return Set({.Name = Text(name), .Value = value});
}

void TScriptNames::AddFunctions(const Ref<TObject>& object) {
  auto owner = AsScriptObject(object);
  for (const Method* method : object->GetClass().Methods())
    if (!Contains(method->Name()))
      Set({.Name = method->Name(), .Owner = owner, .Function = owner->GetIDOfName(method->Name())});
}

std::vector<Text> TScriptNames::All() const {
  std::shared_lock lock(FLock);
  std::vector<Text> names;
  for (const TMember& member : FMembers) names.push_back(member.Name);
  return names;
}

int TScriptNames::GetIDOfName(TextView name) {
  std::shared_lock lock(FLock);
  auto found = FNumbers.find(name);
  return found == FNumbers.end() ? UnknownName : found->second;
}

TScriptNames::TMember TScriptNames::Get(int id) const {
  std::shared_lock lock(FLock);
  return FMembers.at(size_t(id));
}

bool TScriptNames::IsSpelled(int id, TextView name) const {
  std::shared_lock lock(FLock);
  return FMembers.at(size_t(id)).Name == name;
}

ScriptMember TScriptNames::KindOf(int id) {
  std::shared_lock lock(FLock);
  return FMembers.at(size_t(id)).Owner ? ScriptMember::Method : ScriptMember::Value;
}

Variant TScriptNames::Invoke(int id, std::span<const Variant> arguments) {
  const TMember member = Get(id);
  if (member.Owner) return member.Owner->Invoke(member.Function, arguments);
  if (!arguments.empty()) throw EArgumentException(member.Name + u" takes no arguments");
  return member.Value;
}

void TScriptNames::Put(int id, const Variant&, std::span<const Variant>) {
  throw EArgumentException(Get(id).Name + u" cannot be assigned to");
}

}  // namespace Orvane
