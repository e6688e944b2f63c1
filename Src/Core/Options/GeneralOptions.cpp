#include "Core/Options/GeneralOptions.h"

#include "Core/Utils/Strings/StringReplace.h"

namespace Orvane {

void TPMVariableOptions::Describe(ClassBuilder<TPMVariableOptions>& c) {
  using T = TPMVariableOptions;
  c.Base<TPMOptionsObject>().Title(u"Variables").StoredAs(u"Variables");
  c.Published(u"ResetVarsOnRunSelected", &T::ResetVarsOnRunSelected);
  c.Published(u"ResetVarsOnRunSelectedAndChild", &T::ResetVarsOnRunSelectedAndChild);
  c.Published(u"ResetVarsOnRunFromCurrent", &T::ResetVarsOnRunFromCurrent);
  c.Published(u"ShowCurrentValueInToolTips", &T::ShowCurrentValueInToolTips);
  c.Published(u"VariablesEditDlgProjectWidth", &T::VariablesEditDlgProjectWidth);
  c.Published(u"VariablesEditDlgSystemWidth", &T::VariablesEditDlgSystemWidth);
  c.Published(u"VariablesEditDlgCommentPos", &T::VariablesEditDlgCommentPos);
  c.Published(u"EnableVarLens", &T::EnableVarLens);
  c.Computed<Text>(
      u"VarLensListTypes",
      [](const T& options) { return ValueType<TPMVarLensListTypes>::ToText(options.VarLensListTypes); },
      [](T& options, const Text& value) {
        // Former versions had one more.
        Text present = FastReplace(FastReplace(value, u"vlUser,", {}), u"vlUser", {});
        ValueType<TPMVarLensListTypes>::FromText(present, options.VarLensListTypes);
      });
  c.Help({u"ResetVarsOnRunSelected=In designers: variables begin anew when only selected actions run",
          u"ResetVarsOnRunSelectedAndChild=The same with the actions below them",
          u"ResetVarsOnRunFromCurrent=The same when a run begins at the selected action",
          u"ShowCurrentValueInToolTips=In designers: shows the values of variables",
          u"EnableVarLens=In designers: offers variables while one types",
          u"VarLensListTypes=Which ones it offers"});
  c.Hide({u"VariablesEditDlgProjectWidth", u"VariablesEditDlgSystemWidth", u"VariablesEditDlgCommentPos"});
}

void TPMValidateOptions::Describe(ClassBuilder<TPMValidateOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Validation").StoredAs(u"Validation");
  c.Published(u"AutoValidation", &TPMValidateOptions::AutoValidation);
  c.Published(u"ValidateOnRun", &TPMValidateOptions::ValidateOnRun);
  c.Published(u"ValidateOnRunSel", &TPMValidateOptions::ValidateOnRunSel);
  c.Public(u"ValidateOnRunFrom", &TPMValidateOptions::ValidateOnRunFrom);
  c.Help({u"AutoValidation=In designers: checks actions as soon as they are changed",
          u"ValidateOnRun=In designers: checks the project before each run",
          u"ValidateOnRunSel=The same when only selected actions run"});
}

void TPMScriptDebuggerOptions::Describe(ClassBuilder<TPMScriptDebuggerOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Script Options").StoredAs(u"Scripting");
  c.Published(u"EnableScriptDebugging", &TPMScriptDebuggerOptions::ScriptDebugging);
  c.Published(u"OptionExplicit", &TPMScriptDebuggerOptions::OptionExplicit);
  c.Published(u"PythonLibraryDir", &TPMScriptDebuggerOptions::PythonLibraryDir);
  c.Published(u"AddVariablesToGlobalScope", &TPMScriptDebuggerOptions::AddVariablesToGlobalScope);
  c.Published(u"MemoryLimit", &TPMScriptDebuggerOptions::MemoryLimit);
  c.Help({u"EnableScriptDebugging=Does nothing",
          u"OptionExplicit=In VBScript, names that aren't declared are errors",
          u"PythonLibraryDir=A folder with modules that scripts in Python can import; without quotes and "
          u"references",
          u"AddVariablesToGlobalScope=Scripts know variables by their bare names, not by PMVariables "
          u"alone",
          u"MemoryLimit=How many megabytes one script may take"});
}

void TPMScriptDebuggerOptions::LoadOptions(TPMOptionsStore& reader) {
  TPMOptionsObject::LoadOptions(reader);
  bool inFormerVersions = reader.ReadBool(u"DebugDisplayScriptError", true);
  ScriptDebugging = reader.ReadBool(u"EnableScriptDebugging", inFormerVersions);
}

void RegisterGeneralOptions() {
  using enum TPMOptionType;
  auto service = OptionsService();
  service->RegisterOption<TPMVariableOptions>(
      {.Category = u"Pellmar", .OptionType = ktUser, .Icon = u"VARIABLESOPT"});
  service->RegisterOption<TPMValidateOptions>(
      {.Category = u"Pellmar", .OptionType = ktUser, .Icon = u"VALIDATEOPTS"});
  service->RegisterOption<TPMScriptDebuggerOptions>({.Category = u"Pellmar",
                                                     .OptionType = ktUser,
                                                     .OldVersionOptionKey = u"Pellmar_General",
                                                     .Icon = u"SCRIPTDEBUGOPT"});
}

}  // namespace Orvane
