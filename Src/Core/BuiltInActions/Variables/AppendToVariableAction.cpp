#include "Core/BuiltInActions/Variables/AppendToVariableAction.h"

#include "Core/ProjectObjects/FileSets/NamesInLists.h"

namespace Orvane {

void TAppendToVariableAction::Describe(ClassBuilder<TAppendToVariableAction>& c) {
  c.Base<TPMAction>().StoredAs(u"action.variable.append").Title(u"Append To Variable");
  c.HelpPage(-1, u"Plugins\\AppendVariable.html").Keywords(u"Assign Modify Set Variable");
  c.Published(u"VariableName", &TAppendToVariableAction::FVariableName);
  c.Published(u"NewValue", &TAppendToVariableAction::FNewValue);
  c.Published(u"Separator", &TAppendToVariableAction::FSeparator).Default();
  c.Published(u"ExpandVariables", &TAppendToVariableAction::FExpandVariables).Default();
  c.Required(u"VariableName", u"No variable Selected", &TAppendToVariableAction::FVariableName);
  c.Required(u"Text to Append", u"No text provided.", &TAppendToVariableAction::FNewValue);
  // Only old files have these.
  c.Published(u"TheVariable", &TAppendToVariableAction::FVariableName).NotStored();
  c.Published(u"SeparateWithCRLF", &TAppendToVariableAction::FSeparateWithCRLF).NotStored();
  c.Published(u"SeparateWithTAB", &TAppendToVariableAction::FSeparateWithTAB).NotStored();
  c.Hide({u"TheVariable", u"SeparateWithCRLF", u"SeparateWithTAB"});
  c.Help({u"VariableName=The variable",
          u"NewValue=The text to add",
          u"Separator=In front of the text, unless the variable is empty",
          u"ExpandVariables=References in the text count"});
}

void TAppendToVariableAction::Loaded() {
  TPMAction::Loaded();
  if (FSeparateWithCRLF) FSeparator = TAppendSeparator::sepCRLF;
  else if (FSeparateWithTAB) FSeparator = TAppendSeparator::sepTab;
}

bool TAppendToVariableAction::Execute() {
  TExpanded text(FNewValue);
  try {
    if (FVariableName.empty()) Fail(u"No Variable specified");
    if (!IsVariableDefined(FVariableName)) Fail(u"Variable ", FVariableName, u" is not defined or in scope.");
    if (FExpandVariables) text = ExpandText(FNewValue);
    const bool isLine = FSeparator == TAppendSeparator::sepCRLF || FNewValue.find(u'\n') != Text::npos;
    if (isLine) RefuseNameOfSeveralLines(text);
    static constexpr const char16_t* separators[] = {u"", u"\r\n", u"\t"};
    AppendToVariable(FVariableName, separators[size_t(FSeparator)], text);
  } catch (const std::exception& error) {
    const bool isSecret = text.IsSecret() || IsVariableSecret(FVariableName);
    LogError(u"Unable to Append to Variable : ", FVariableName, u" to : ", isSecret ? cHiddenSecret : FNewValue);
    Fail(MessageOf(error, isSecret));
  }
  LogSuccess(u"Value appended to variable : ", FVariableName);
  return true;
}

}  // namespace Orvane
