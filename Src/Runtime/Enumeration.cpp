#include "Runtime/Enumeration.h"

#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"
#include "Runtime/Numbers.h"
#include "Runtime/TypeName.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <typeindex>

namespace Orvane {
namespace {

struct EnumTable {
  std::mutex Lock;
  std::map<std::type_index, EnumInfo*> Infos;
};
EnumTable& Enums() {
  static auto& table = *new EnumTable;
  return table;
}

}  // namespace

EnumInfo* EnumInfo::Find(const std::type_info& type) {
  std::lock_guard lock(Enums().Lock);
  auto found = Enums().Infos.find(type);
  return found == Enums().Infos.end() ? nullptr : found->second;
}

EnumInfo& EnumInfo::Add(const std::type_info& type) {
  std::lock_guard lock(Enums().Lock);
  return *(Enums().Infos[type] = new EnumInfo(type == typeid(bool) ? u"Boolean" : TypeName(type)));
}

Text EnumInfo::NameOf(int64_t ordinal) const {
  return ordinal >= 0 && ordinal < Count() ? FMembers[size_t(ordinal)] : IntToText(ordinal);
}

std::optional<int> EnumInfo::Find(TextView name) const {
  const int32_t place = IndexOfText(FMembers, CurrentName(name));
  return place < 0 ? std::nullopt : std::optional<int>(place);
}

void EnumInfo::AddOldName(TextView oldName, TextView name) const {
  std::erase_if(FOldNames, [&](auto& pair) { return SameText(pair.first, oldName); });
  if (!name.empty()) FOldNames.emplace_back(oldName, name);
}

Text EnumInfo::CurrentName(TextView name) const {
  for (auto& [oldName, current] : FOldNames)
    if (SameText(oldName, name)) return current;
  return Text(name);
}

Text SetToText(const EnumInfo& members, uint64_t bits) {
  std::vector<Text> names;
  for (int i = 0; i < members.Count(); i++)
    if (bits >> i & 1) names.push_back(members.NameOf(i));
  return Concat({u"[", Join(names, u","), u"]"});
}

uint64_t TextToSet(const EnumInfo& members, TextView text) {
  static constexpr TextView separators = u" ,[]";
  uint64_t bits = 0;
  for (size_t at = 0; (at = text.find_first_not_of(separators, at)) != TextView::npos;) {
    size_t end = std::min(text.find_first_of(separators, at), text.size());
    auto member = members.Find(text.substr(at, end - at));
    if (!member) throw Exception(u"Invalid Enum Value!");
    bits |= uint64_t(1) << *member;
    at = end;
  }
  return bits;
}

}  // namespace Orvane
