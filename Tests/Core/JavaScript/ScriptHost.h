#pragma once

#include "Core/Scripting/Interpreter.h"
#include "Runtime/NameMap.h"

#include <functional>

namespace Orvane {

// An object of a host, whose members a test writes down in a table.
class ScriptHost : public TObject, public IScriptObject {
public:
  using Function = std::function<Variant(std::span<const Variant>)>;
  struct Member {
    Variant Value;
    Function Call = nullptr;                  // of methods, and of what has an index
    std::function<void(const Variant& index, const Variant& value)> Set = nullptr;  // of what has an index
  };

  void Add(TextView name, Member member) {
    FNumbers.emplace(name, int(FMembers.size()));
    FMembers.push_back(std::move(member));
  }
  Variant& operator[](TextView name) {
    if (!FNumbers.contains(Text(name))) Add(name, {});
    return FMembers[size_t(GetIDOfName(name))].Value;
  }

  int GetIDOfName(TextView name) override {
    Searches++;
    auto found = FNumbers.find(Text(name));
    return found == FNumbers.end() ? UnknownName : found->second;
  }
  ScriptMember KindOf(int id) override {
    const Member& member = FMembers.at(size_t(id));
    return member.Set ? ScriptMember::Indexed : member.Call ? ScriptMember::Method : ScriptMember::Value;
  }
  Variant Invoke(int id, std::span<const Variant> arguments) override {
    const Member& member = FMembers.at(size_t(id));
    return member.Call ? member.Call(arguments) : member.Value;
  }
  void Put(int id, const Variant& value, std::span<const Variant> indexes) override {
    Member& member = FMembers.at(size_t(id));
    if (indexes.empty()) member.Value = value;
    else member.Set(indexes[0], value);
  }

  int Searches = 0;

private:
  NameMap<int> FNumbers;
  std::vector<Member> FMembers;
};

}  // namespace Orvane
