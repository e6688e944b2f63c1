#pragma once

#include "Core/VarLens/Forward.h"
#include "Core/Variables/VariableScope.h"
#include "Runtime/Variant.h"

namespace Orvane {

// What one step of a reference means: an object, a member of it, a call, a namespace or a variable. The
// engine reads the value of the last step; editors show what may follow.
class TBaseDescriptor : public TObject {
public:
  virtual Text GetObjectTypeName() const = 0;
  virtual Text GetReturnTypeName() const { return GetObjectTypeName(); }  // of the value
  virtual Text GetDescription() const { return {}; }

  // The members that editors offer; there may be more.
  virtual std::vector<Text> GetMemberNames() const = 0;
  virtual bool HasMember(TextView name) const;  // whether it is offered, ignoring case
  // Nothing when there is no such member. It is asked before a call gets its parameters: what a call returns
  // then has to be told from its declaration.
  virtual Ref<TBaseDescriptor> TryGetMember(TextView name) = 0;

  virtual Variant GetValue() const = 0;
  Text ToString() const;
};

// A step that takes parameters.
class IFunctionDescriptor : public TBaseDescriptor {
public:
  virtual void SetParameters(std::vector<Text> parameters) = 0;
};

class IVariableDescriptor : public TBaseDescriptor {
public:
  virtual Ref<IVariable> Variable() const = 0;
  virtual Text GetVariableName() const = 0;
  virtual TVariableScope GetVariableScope() const = 0;
  // Whether a reference stands for the variable's default value, and not for its current one.
  virtual bool GetUseDefault() const = 0;
  virtual void SetUseDefault(bool value) = 0;
};

}  // namespace Orvane
