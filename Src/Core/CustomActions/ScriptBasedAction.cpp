#include "Core/CustomActions/ScriptBasedAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/CustomActions/ActionContexts.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/NamedDefinitions.h"
#include "Core/Scripting/BoundScriptEngine.h"
#include "Core/Scripting/ScriptText.h"
#include "Core/Variables/SecretsInSight.h"

namespace Orvane {

Variant& TEventValues::operator[](TextView name) {
  return std::ranges::find(FValues, name, &std::pair<TextView, Variant>::first)->second;
}

void TPMScriptBasedAction::Describe(ClassBuilder<TPMScriptBasedAction>& c) { c.Base<TPMBaseUserAction>(); }

// ---- The events ----

// The scripts of a loop, for one pass.
class TPMScriptBasedAction::TItems : public IUserActionItems {
public:
  TItems(TPMScriptBasedAction& action, TCustomActionContext& context) : FAction(action), FContext(context) {}

  bool Initialise(const Ref<TStrings>& items) override {
    return bool(FAction.RunEvent(u"OnInitialiseIterator", FContext, {{u"IteratorList", items}}));
  }
  Variant GetCurrentValue(const Ref<TStrings>& items, int32_t iteration) override {
    const TOutcome value = FAction.RunEvent(u"OnGetCurrentValue", FContext,
                                            {{u"IteratorList", items}, {u"CurrentIteration", iteration}});
    if (!value.HasRun) throw EIteratorException(u"OnGetCurrentValue script failed.");
    return value.Result;
  }
  bool IsVariableCompulsory() override {
    const TOutcome answer = FAction.RunEvent(u"IsVariableCompulsory", FContext);
    if (!answer.HasRun) throw EIteratorException(u"IsVariableCompulsory script failed.");
    return answer.Result.ToBool();
  }

private:
  TPMScriptBasedAction& FAction;
  TCustomActionContext& FContext;
};

bool TPMScriptBasedAction::DoCustomExecute(TCustomActionContext& context) {
  if (RunsProgram()) return RunProgram(context);
  if (IsLoopAction()) {
    TItems items(*this, context);
    return ExecuteLoop(items);
  }
  const bool result = bool(RunEvent(u"OnExecute", context));
  if (GetBaseActionType() != TPMUserActionBaseType::DecisionAction) return result;
  SetDecision(result);
  return true;
}

bool TPMScriptBasedAction::DoCustomValidate(TCustomActionValidateContext& context) {
  try {
    return bool(RunEvent(u"OnValidate", context));
  } catch (const std::exception& error) {
    context.AddError(u"Script", u"Script Execution Failed : " + FromUtf8(error.what()));
    return false;
  }
}

void TPMScriptBasedAction::DoCustomLoaded(TCustomActionContext& context) {
  RunOptionalEvent(u"OnLoaded", context);
}

void TPMScriptBasedAction::DoCustomPropertiesChanged(TCustomActionContext& context) {
  RunOptionalEvent(u"OnPropertiesChanged", context);
}

void TPMScriptBasedAction::RenameVariableReference(const TStrings& newNames) {
  auto names = Make<TStrings>();
  names->Assign(newNames);
  DoAtDesignTime(u"OnRenameVariables", [&](auto& context) {
    RunOptionalEvent(u"OnRenameVariables", context, {{u"Properties", GetPropertyStore()}, {u"List", names}});
  });
}

// ---- Running a script ----

void TPMScriptBasedAction::RunOptionalEvent(TextView event, TCustomActionContext& context,
                                            TEventValues values) {
  auto* script = FindNamed(GetActionDef()->Scripts, event);
  if (!script || Trim(script->Code.GetText()).empty()) return;
  try {
    RunEvent(event, context, values);
  } catch (const std::exception& error) {
    throw Exception(Concat({event, u" script execution failed : ", FromUtf8(error.what())}));
  }
}

TPMScriptBasedAction::TOutcome TPMScriptBasedAction::RunEvent(TextView event, TCustomActionContext& context,
                                                              TEventValues& values) {
  const auto definition = GetActionDef();  // which may be loaded anew meanwhile
  auto* script = FindNamed(definition->Scripts, event);
  if (!script) throw Exception(Concat({event, u" Script not found!"}));
  TOutcome outcome;
  if (Trim(script->Code.GetText()).empty()) return outcome;

  TScriptParams parameters;
  if (script->ScriptType == TPMScriptType::stFunction) parameters.SetScriptType(TScriptType::stFunction);
  for (auto& declared : script->Params) {
    const bool isInOut = declared.ParamType == TPMEventParamType::ptInOut;
    parameters.AddParam(declared.Name, isInOut ? TScriptParamType::ptVar : TScriptParamType::ptConst);
  }
  auto exchange = [&](auto pass) {
    for (auto& [name, value] : values)
      if (TScriptParam* parameter = parameters.GetParamByName(name)) pass(*parameter, value);
  };
  if (TScriptParam* own = parameters.GetParamByName(u"Context")) own->Value = Ref<TObject>(&context);
  exchange([](TScriptParam& parameter, Variant& value) { parameter.Value = value; });
  Variant result;
  outcome.HasRun = RunScript(*script, parameters, result);
  if (!result.IsEmptyOrNull()) outcome.Result = result;
  exchange([](TScriptParam& parameter, Variant& value) { value = parameter.Value; });
  return outcome;
}

// With what the scripts of the action share, and those of the package.
TScriptText TPMScriptBasedAction::TextOf(const TPMUserScriptDef& script, TScriptParams& parameters,
                                         const TScriptLanguage& language) {
  TScriptText text;
  auto addOwn = [&] { text.Add({}, script.Code.GetText()); };
  if (!language.RunsWhole) {
    text.AddFrame(language.GetHeader(script.Name, parameters));
    addOwn();
    text.AddFrame(language.GetFooter(parameters.GetScriptType()));
  }
  const auto package = CustomActionServices()->GetActionPackage(GetActionTypeID());
  if (const Text common = GetActionDef()->GetCommonScriptText(); !common.empty())
    text.Add(u"Action CommonScript", common);
  if (const Text common = package ? package->GetCommonScript(language.Name) : Text(); !common.empty())
    text.Add(u"Package Common Script", common);
  if (language.RunsWhole) addOwn();
  text.AddUnits(language, this);
  return text;
}

bool TPMScriptBasedAction::RunScript(const TPMUserScriptDef& script, TScriptParams& parameters,
                                     Variant& result) {
  const TSecretsInSight secrets;
  for (auto& property : *GetPropertyStore())
    if (property.IsEncrypted()) TSecretsInSight::Add(property.GetText());

  auto run = [&](TPMScriptEngine& engine) {
    const TScriptText text = TextOf(script, parameters, engine.GetLanguage());
    engine.SetDisableVariables(true);  // a package can't know what a project calls its own
    result = engine.Execute(text, script.Name, parameters);
  };
  const Text language = GetActionDef()->ScriptLanguage;
  if (GetActionContext()) return RunTellingErrors(*this, {script.Name, language}, run);
  run(*BoundScriptEngine(*this, language, false));
  return true;
}

}  // namespace Orvane
