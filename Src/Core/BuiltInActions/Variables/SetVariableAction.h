#pragma once

#include "Core/Actions/Action.h"
#include "Core/BuiltInActions/Variables/VariableModifier.h"
#include "Core/Variables/VariableValue.h"

namespace Orvane {

enum class TPMSetVariableForceType {
  ftDefault, ftString, ftInteger, ftFloat, ftBoolean, ftDateTime, ftPassword
};
inline void Describe(EnumBuilder<TPMSetVariableForceType>& e) {
  e.Members(u"ftDefault ftString ftInteger ftFloat ftBoolean ftDateTime ftPassword");
}
TextView GetForceTypeName(TPMSetVariableForceType value);  // for editors
// What ftDefault makes of a text.
inline Variant CreateValueType(const Text& text) { return CreateDefaultValue(text); }

// Gives a variable a new value: a text, or its present value, which may be modified and converted to a type.
class TSetVariableAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TSetVariableAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void TellMistakes(const TTellMistake& tell) const override;
  // Branches that count something mustn't do so at the same time, nor add to a text that another one changes.
  Text GetObjectLockID() const override {
    return FApplyToExisting ? u"Variable " + LowerAscii(FVariableName) : Text();
  }

private:
  void Assign();
  bool TryCopyDate();
  TExpanded GetSource() const;
  void Modify(TExpanded& text);
  Variant Convert(const Text& text) const;
  void LogNewValue(TextView shown);

  // Whether nobody may read the new value, neither in the log nor in a file.
  bool IsSecret() const;
  bool IsOpen() const { return !IsSecret(); }
  bool EnciphersForRoot() const override { return IsSecret(); }
  Text GetToken() const { return EncryptString(FNewValue); }
  void SetToken(const Text& value) { FNewValue = DecryptString(value); }

  Text FNewValue;
  TVariableName FVariableName;
  TPMSetVariableModifier FModifier = TPMSetVariableModifier::smNone;
  TPMSetVariableForceType FForceType = TPMSetVariableForceType::ftDefault;
  bool FApplyToExisting = false, FDoExpandExpression = true;
};

}  // namespace Orvane
