#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Variables/Forward.h"

namespace Orvane {

// What a caller gives to one parameter of a target, and the variable of its own, if any, that gets the value
// of the parameter after the run.
class TTargetParamValue : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetParamValue>& c);
  explicit TTargetParamValue(TextView variableName = {}, TextView value = {})
      : FVariableName(variableName), FValue(value) {}

  const Text& GetVariableName() const { return FVariableName; }
  void SetVariableName(const Text& value) { FVariableName = value; }
  const Text& GetValue() const { return FValue; }  // expanded by the caller's variables when it is applied
  void SetValue(const Text& value) { FValue = value; }
  const Text& GetOutVariableName() const { return FOutVariableName; }
  void SetOutVariableName(const Text& value) { FOutVariableName = value; }
  bool IsOnlyAskedBack() const { return FValue.empty() && !FOutVariableName.empty(); }  // it gets no value

private:
  Text FVariableName, FValue, FOutVariableName;
};

// Lists share their values: a change in one list shows in all others.
class TTargetParamValueList : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetParamValueList>& c);

  const std::vector<Ref<TTargetParamValue>>& ToList() const { return FList; }
  int32_t GetCount() const { return int32_t(FList.size()); }
  const Ref<TTargetParamValue>& GetParameterValueItem(int32_t index) const { return FList.at(size_t(index)); }
  void AddParamValue(TextView name, TextView value) { Add(Make<TTargetParamValue>(name, value)); }
  void Add(const Ref<TTargetParamValue>& value) { FList.push_back(value); }
  void Remove(const TTargetParamValue& value);
  void Clear() { FList.clear(); }
  int32_t IndexOfName(TextView name) const;  // -1: there is none; letter case counts
  void Apply(const TTargetParamValueList& source) { FList = source.FList; }

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  std::vector<Ref<TTargetParamValue>> FList;
};

}  // namespace Orvane
