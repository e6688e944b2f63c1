#pragma once

#include "Core/Actions/Action.h"
#include "Core/Project/Forward.h"

namespace Orvane {

// Adds a variable to the project, for the rest of the run. Projects declare theirs now.
class TPMDefineVariableAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMDefineVariableAction>& c);
  Text GetFormattedDescription() const override {
    return Concat({GetActionName(), u" [ Project : ", FPMVariable, u" ]"});
  }
  bool Execute() override;

private:
  void Define(TPMProject& project, const Text& name, const TExpanded& value);
  void ChangeDefault(const Text& name, const TExpanded& value);
  void SetToDefault(const Text& name, const TExpanded& value);
  bool HasDefaultValue(const Text& name) const;
  void ChangeOptions(IVariable& variable);

  Text FPMVariable, FDefaultValue, FFormatString;
  TVariableType FBasicType = TVariableType::btVariant;
  bool FEnvironmentVariable = false, FMacro = false, FPersistent = false;
  bool FFailIfAlreadyDefined = false, FSetDefaultIfUndefined = true, FSetOptionsIfDefined = false;
  bool FExpandExpressionBeforeSetting = false;
};

}  // namespace Orvane
