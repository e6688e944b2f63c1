#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Runtime/Strings.h"

namespace Orvane {

// What an included project is given: a value for a parameter of its target, or for one of its variables; and
// the variable of the including project, if any, that gets the value when it returns.
class TProjectParameter : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TProjectParameter>& c);
  explicit TProjectParameter(TextView name = {}, TextView value = {}) : Name(name), Value(value) {}
  void Loaded() override;

  Text Name, Value, OutVariableName;

private:
  TStrings FOldValue;  // in old files
};

class TProjectParameterCollection : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TProjectParameterCollection>& c);

  const std::vector<Ref<TProjectParameter>>& ToList() const { return FList; }
  void Add(const Ref<TProjectParameter>& parameter) { FList.push_back(parameter); }
  void Clear() { FList.clear(); }

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  std::vector<Ref<TProjectParameter>> FList;
};

}  // namespace Orvane
