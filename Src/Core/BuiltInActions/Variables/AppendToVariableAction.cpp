#include "Core/BuiltInActions/Variables/AppendToVariableAction.h"

#include "Core/Actions/ValidateErrorList.h"

namespace Orvane {

void TAppendToVariableAction::Describe(ClassBuilder<TAppendToVariableAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.variable.append").Title(u"Append To Variable");
  c.HelpPage(-1, u"Plugins\\AppendVariable.html").Keywords(u"Assign Modify Set Variable");
  c.Published(u"VariableName", &TAppendToVariableAction::FVariableName);
  c.Published(u"NewValue", &TAppendToVariableAction::FNewValue);
  c.Published(u"Separator", &TAppendToVariableAction::FSeparator).Default();
  c.Published(u"ExpandVariables", &TAppendToVariableAction::FExpandVariables).Default();
  // Only old files have these.
  c.Published(u"TheVariable", &TAppendToVariableAction::FVariableName).NotStored();
  c.Published(u"SeparateWithCRLF", &TAppendToVariableAction::FSeparateWithCRLF).NotStored();
  c.Published(u"SeparateWithTAB", &TAppendToVariableAction::FSeparateWithTAB).NotStored();
  c.Hide({u"TheVariable", u"SeparateWithCRLF", u"SeparateWithTAB"});
}

void TAppendToVariableAction::Loaded() {
  TPMAction::Loaded();
  if (FSeparateWithCRLF) FSeparator = TAppendSeparator::sepCRLF;
  else if (FSeparateWithTAB) FSeparator = TAppendSeparator::sepTab;
}

bool TAppendToVariableAction::Validate(TPMActionValidationError& error) {
  if (FVariableName.empty()) error.AddError(u"VariableName", u"No variable Selected");
  if (FNewValue.empty()) error.AddError(u"Text to Append", u"No text provided.");
  return !FVariableName.empty() && !FNewValue.empty();
}

bool TAppendToVariableAction::Execute() {
  try {
    Append();
  } catch (const std::exception& error) {
    const bool isSecret = GetVariableType(FVariableName) == TVariableType::btPassword ||
                          SafeExpandExpression(FNewValue, false) != ExpandExpression(FNewValue, false);
    const Text shown = isSecret ? u"*****" : FNewValue;
    LogError(Concat({u"Unable to Append to Variable : ", FVariableName, u" to : ", shown}));
    throw EFailAction(isSecret ? Text(u"The value can't be used.") : FromUtf8(error.what()));
  }
  LogSuccess(u"Value appended to variable : " + FVariableName);
  return true;
}

void TAppendToVariableAction::Append() {
  if (FVariableName.empty()) throw Exception(u"No Variable specified");
  if (!IsVariableDefined(FVariableName))
    throw Exception(Concat({u"Variable ", FVariableName, u" is not defined or in scope."}));
  static constexpr const char16_t* separators[] = {u"", u"\r\n", u"\t"};
  AppendToVariable(FVariableName, separators[size_t(FSeparator)],
                   FExpandVariables ? ExpandExpression(FNewValue) : FNewValue);
}

}  // namespace Orvane
