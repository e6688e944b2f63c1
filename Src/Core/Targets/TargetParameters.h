#pragma once

#include "Core/Actions/ActionTypes.h"
#include "Core/Targets/Forward.h"
#include "Core/Variables/VariableNamespace.h"

namespace Orvane {

enum class TTargetParamType { paString, paInteger, paFloat, paBoolean, paDateTime };
inline void Describe(EnumBuilder<TTargetParamType>& e) {
  e.Members(u"paString paInteger paFloat paBoolean paDateTime");
}

// A variable of a target that whoever runs the target may give a value to.
class TTargetParameter : public TCustomVariable {
public:
  static void Describe(ClassBuilder<TTargetParameter>& c);
  TTargetParameter() : TCustomVariable({.VariableType = TVariableType::btString}) {}

  TTargetParamType GetParamType() const { return FParamType; }
  void SetParamType(TTargetParamType value);  // the type of the variable follows
  // The variable that is meant to get the value when the target returns; for editors.
  const TVariableName& GetReturnValueToVariable() const { return FReturnValueTo; }
  void SetReturnValueToVariable(const TVariableName& value) { FReturnValueTo = value; }
  int32_t GetDisplayOrder() const { return FDisplayOrder; }  // in editors
  void SetDisplayOrder(int32_t value) { FDisplayOrder = value; }

  TVariableScope GetVariableScope() const override { return TVariableScope::vtParameters; }
  void SetVariableScope(TVariableScope) override {}
  Text GetEmptyValue() const;  // what an empty text means for its type, such as "0"
  Ref<IVariable> Clone() const override;
  using TCustomVariable::Reset;
  void Reset(const TVariableExpansion& expansion) override;

private:
  TTargetParamType FParamType = TTargetParamType::paString;
  TVariableName FReturnValueTo;
  int32_t FDisplayOrder = 0;
};

// The parameters of a target: the innermost variables that all its actions see.
class TTargetParametersCollection : public TVariableNamespace {
public:
  static void Describe(ClassBuilder<TTargetParametersCollection>& c);
  TTargetParametersCollection() { SetName(u"TargetParameters"); }

  std::vector<Ref<TTargetParameter>> ToList() const;           // by name
  Ref<TTargetParameter> GetParamByName(TextView name) const;  // null when there is none
  Ref<TTargetParameter> AddNewParameter(const Text& name);
  void AddExistingParameter(const Ref<TTargetParameter>& parameter) { AddVariable(parameter); }
  void RemoveParam(const Ref<TTargetParameter>& parameter);

  Ref<TTargetParametersCollection> Clone() const;  // in no namespace yet
  void AddChildObject(const Ref<TSerializableObject>& child) override;

protected:
  Ref<TVariableNamespace> DoThreadSafeClone() const override { return Clone(); }
};

}  // namespace Orvane
