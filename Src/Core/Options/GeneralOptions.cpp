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
}

void TPMValidateOptions::Describe(ClassBuilder<TPMValidateOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Validation").StoredAs(u"Validation");
  c.Published(u"AutoValidation", &TPMValidateOptions::AutoValidation);
  c.Published(u"ValidateOnRun", &TPMValidateOptions::ValidateOnRun);
  c.Published(u"ValidateOnRunSel", &TPMValidateOptions::ValidateOnRunSel);
  c.Public(u"ValidateOnRunFrom", &TPMValidateOptions::ValidateOnRunFrom);
}

void TPMScriptDebuggerOptions::Describe(ClassBuilder<TPMScriptDebuggerOptions>& c) {
  c.Base<TPMOptionsObject>().Title(u"Script Options").StoredAs(u"Scripting");
  c.Published(u"EnableScriptDebugging", &TPMScriptDebuggerOptions::ScriptDebugging);
  c.Published(u"OptionExplicit", &TPMScriptDebuggerOptions::OptionExplicit);
  c.Published(u"PythonLibraryDir", &TPMScriptDebuggerOptions::PythonLibraryDir);
  c.Published(u"AddVariablesToGlobalScope", &TPMScriptDebuggerOptions::AddVariablesToGlobalScope);
  c.Published(u"MemoryLimit", &TPMScriptDebuggerOptions::MemoryLimit);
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
