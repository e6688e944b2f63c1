#include "Core/BuiltInActions/Variables/DefineVariableAction.h"

#include "Core/Actions/ActionContext.h"
#include "Core/Actions/Complaints.h"
#include "Core/Project/Project.h"
#include "Core/Variables/VariableNamespace.h"
#include "Core/Variables/VariableValue.h"
#include "Runtime/Numbers.h"

namespace Orvane {

void TPMDefineVariableAction::Describe(ClassBuilder<TPMDefineVariableAction>& c) {
  using T = TPMDefineVariableAction;
  c.Base<TPMAction>().StoredAs(u"action.variable.define").Title(u"Define Variable (Deprecated)");
  c.HelpPage(5240, u"DefineVariable.html");
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"DefaultValue", &T::FDefaultValue);
  c.Published(u"EnvironmentVariable", &T::FEnvironmentVariable).Default();
  c.Published(u"Macro", &T::FMacro).Default();
  c.Published(u"Persistent", &T::FPersistent).Default();
  c.Published(u"FailIfAlreadyDefined", &T::FFailIfAlreadyDefined).Default();
  c.Published(u"SetDefaultIfUndefined", &T::FSetDefaultIfUndefined).Default();
  c.Published(u"SetOptionsIfDefined", &T::FSetOptionsIfDefined).Default();
  c.Published(u"ExpandExpressionBeforeSetting", &T::FExpandExpressionBeforeSetting).Default();
  c.Published(u"BasicType", &T::FBasicType).Default();
  c.Published(u"FormatString", &T::FFormatString);
  c.Captions({u"[Define Variable]", u"PMVariable=New Variable Name", u"VariableType=Variable Type",
              u"DefaultValue=Default Value", u"EnvironmentVariable=Environment Variable", u"Macro=Is Macro",
              u"Persistent=Is Persistent", u"FailIfAlreadyDefined=Fail if already defined",
              u"SetDefaultIfUndefined=Set default if defined",
              u"ExpandExpressionBeforeSetting=Expand expression before setting"});
  c.Help({u"SetOptionsIfDefined=Changes the settings of a variable that is there",
          u"BasicType=Its type",
          u"FormatString=How a date or a number becomes a text: yyyy-mm-dd, %.2f, or %.3d, which makes 007 of 7. Not "
          u"with EnvironmentVariable",
          u"PMVariable=The name of the new variable to define",
          u"DefaultValue=The default value to assign to the variable",
          u"EnvironmentVariable=Make available as an Windows Environment Variable",
          u"Macro=Macro variables are fully re-evaluated ever time they are used",
          u"Persistent=The value of a persistent variable is automatically saved and loaded when the "
          u"project is closed and opened. Only for variables of the project",
          u"FailIfAlreadyDefined=Fail the action if the variable is already defined",
          u"SetDefaultIfUndefined=If the variable is already defined, then set it's value to the default "
          u"value specified",
          u"ExpandExpressionBeforeSetting=Determins if the variable value will be expanded or not"});
}

bool TPMDefineVariableAction::Execute() {
  auto project = Cast<TPMProject>(GetActionContext()->GetProject());
  const Text name = ExpandRequired(u"Variable Name", FPMVariable).Value;
  const TExpanded value =
      FExpandExpressionBeforeSetting ? Expand(u"Default Value", FDefaultValue) : TExpanded(FDefaultValue);
  if (project->GetProjectObjectList()->FindObjectByName(name))
    Fail(u"A project object named ", name, u" is already defined in this project.");
  if (!IsVariableDefined(name)) {
    TryOrFail({}, [&] { Define(*project, name, value); });
    return true;
  }
  if (FFailIfAlreadyDefined) Fail(u"Error: Variable ", name, u" is already defined.");
  LogWarning(u"Warning: Variable ", name, u" is already defined.");
  if (FSetDefaultIfUndefined) ChangeDefault(name, value);
  auto variable = project->GetVariables()->ResolveVariable(name);
  if (FSetOptionsIfDefined && variable) ChangeOptions(*variable);
  return true;
}

void TPMDefineVariableAction::Define(TPMProject& project, const Text& name, const TExpanded& value) {
  // A secret is kept as one, also in the file that the project may be saved to.
  const TVariableSettings settings{.Name = name,
                                   .GroupName = u"Runtime Defined",
                                   .VariableType = value.IsSecret() ? TVariableType::btPassword : FBasicType,
                                   .FormatString = FFormatString,
                                   .DefaultValue = value.Value,
                                   .MakeEnv = FEnvironmentVariable,
                                   .IsMacro = FMacro,
                                   .IsPersistent = FPersistent};
  const auto variable = project.GetVariables()->AddVariable(settings);
  SetToDefault(name, value);
  // A password may be that of another variable, which only a reset looks for.
  if (variable->GetIsPassword() && !value.IsSecret()) variable->Reset();
  LogSuccess(u"New project variable ", name, u" defined.");
  const bool isSecret = settings.VariableType == TVariableType::btPassword;
  if (!value.empty()) LogSuccess(u"Default value : ", isSecret ? cHiddenSecret : value.Value);
  if (project.GetIsIncluded()) project.AddRuntimeDefinedVariable(settings);
}

// The value follows the default value, unless the run has changed it.
void TPMDefineVariableAction::ChangeDefault(const Text& name, const TExpanded& value) {
  LogInfo(u"Setting default to ", IsVariableSecret(name) ? cHiddenSecret : value.Shown());
  if (HasDefaultValue(name)) SetToDefault(name, value);
  // The default value of an open variable is saved in the clear, so a secret counts for this run alone.
  if (value.IsSecret() && GetVariableType(name) != TVariableType::btPassword) return;
  SetVariableDefaultValue(name, value.Value);
}

// Without a default, a number begins with 0.
void TPMDefineVariableAction::SetToDefault(const Text& name, const TExpanded& value) {
  if (!value.empty()) SetVariable(name, value);
  else SetVariable(name, CreateDefaultValue({}, GetVariableType(name)));
}

bool TPMDefineVariableAction::HasDefaultValue(const Text& name) const {
  const TVariableType type = GetVariableType(name);
  const Variant value = GetVariableValue(name);
  try {
    const Variant byDefault = ConvertValue(CreateDefaultValue(GetVariableDefaultValue(name), type), type);
    return value.Type() != byDefault.Type() || value == byDefault;
  } catch (const Exception&) {
    return true;  // as all that can't be compared
  }
}

void TPMDefineVariableAction::ChangeOptions(IVariable& variable) {
  auto announce = [this](TextView option, bool value) {
    LogInfo(u"Setting ", option, u" to ", BoolToText(value));
  };
  // The environment may have another value under this name, or none.
  const bool isMoved = variable.GetMakeEnv() != FEnvironmentVariable && !variable.GetIsMacro();
  const Variant value = isMoved ? variable.GetAsVariant() : Variant();
  const TValueTraits traits = variable.GetTraits();
  LogInfo(u"Setting variable options...");
  announce(u"Macro", FMacro);
  variable.SetIsMacro(FMacro);
  announce(u"Persistent", FPersistent);
  variable.SetIsPersistent(FPersistent);
  announce(u"\"Make Available as Environment\"", FEnvironmentVariable);
  variable.SetMakeEnv(FEnvironmentVariable);
  if (isMoved) variable.SetAsVariant(value, traits);
}

}  // namespace Orvane
