#pragma once

#include "Runtime/NameMap.h"
#include "Runtime/ScriptObject.h"

#include <shared_mutex>

namespace Orvane {

// Names that scripts can use, each with a value or a function. Any thread may use it.
class TScriptNames : public TObject, public IScriptObject {
public:
  // A later value takes the place of an earlier one.
  int SetValue(TextView name, const Variant& value);
  // The methods that its class describes. The first of a name counts.
  void AddFunctions(const Ref<TObject>& object);
  bool Contains(TextView name) { return GetIDOfName(name) != UnknownName; }
  std::vector<Text> All() const;
  Text GetName(int id) const { return Get(id).Name; }
  bool IsSpelled(int id, TextView name) const;  // in the same letter case

  int GetIDOfName(TextView name) override;  // ignoring case
  ScriptMember KindOf(int id) override;
  bool IsFixed(int) override { return true; }
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;

private:
  struct TMember {
    Text Name;
    Variant Value;
    Ref<IScriptObject> Owner;  // of a function
    int Function = UnknownName;
  };
  int Set(TMember member);
  TMember Get(int id) const;

  mutable std::shared_mutex FLock;  // guards both
  NameMap<int> FNumbers;
  std::vector<TMember> FMembers;
};

}  // namespace Orvane
