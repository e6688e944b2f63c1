#include "Core/CustomActions/Running/ScriptBasedAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/CommandLineBuilder.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Definitions/NamedDefinitions.h"
#include "Core/CustomActions/Running/ActionContexts.h"
#include "Core/CustomActions/Running/EnvironmentBlock.h"
#include "Core/Scripting/BoundScriptEngine.h"
#include "Core/Scripting/ScriptText.h"
#include "Core/Utils/SecretsInSight.h"

namespace Orvane {
namespace {

// The values that a definition's script gets besides its context, and as it has left them.
class TEventValues {
public:
  TEventValues(std::initializer_list<std::pair<TextView, Variant>> values) : FValues(values) {}
  TEventValues(TextView name, Variant value) { FValues.emplace_back(name, std::move(value)); }
  Variant& operator[](TextView name) {
    return std::ranges::find(FValues, name, &std::pair<TextView, Variant>::first)->second;
  }
  auto begin() { return FValues.begin(); }
  auto end() { return FValues.end(); }

private:
  std::vector<std::pair<TextView, Variant>> FValues;
};

// Does the work of an action by the scripts of its definition, for one call.
class TScriptedCode : public TObject,
                      public ICustomAction,
                      public ICustomExecuteAction,
                      public ICustomIteratorAction,
                      public ICustomActionDesignTime,
                      public ICustomActionRenameVariables {
public:
  explicit TScriptedCode(TPMScriptBasedAction& action)
      : FAction(action), FDefinition(action.GetActionDef()) {}

  bool Validate(TCustomActionValidateContext& context) override;
  bool Execute(TCustomActionExecuteContext& context) override {
    const TOutcome outcome = RunEvent(u"OnExecute", context);
    if (!outcome.HasRun) Fail();  // the log has the reason; a decision that wasn't made must not count as a no
    const bool isDecision = FDefinition->BaseType == TPMUserActionBaseType::DecisionAction;
    return isDecision ? bool(outcome) : TellIfFailed(outcome);
  }

  Text GetExecutable(TCustomActionExecuteContext& context) override;
  Text GetStartingFolder(TCustomActionExecuteContext& context) override;
  bool GetEnvironmentBlock(TCustomActionExecuteContext& context, TCustomEnvironmentBlock& block) override;
  bool GetCommandLine(TCustomActionExecuteContext& context, TCommandLine& commandLine) override;
  bool BeforeExecute(TCustomActionExecuteContext& context, TCommandLine& commandLine,
                     TCustomProgramSettings& settings) override;
  void OnStdOut(TCustomActionExecuteContext& context, const Text& text) override;
  void OnStdErr(TCustomActionExecuteContext& context, const Text& text) override;
  bool CheckExitCode(TCustomActionExecuteContext& context, int32_t exitCode) override;
  bool OnSuccess(TCustomActionExecuteContext& context, int32_t exitCode) override;
  bool OnFailure(TCustomActionExecuteContext& context, int32_t exitCode) override;

  bool InitialiseIterator(TCustomActionExecuteContext& context, const Ref<TStrings>& items) override;
  Variant GetCurrentValue(TCustomActionExecuteContext& context, const Ref<TStrings>& items,
                          int32_t iteration) override;
  bool IsVariableCompulsory(TCustomActionExecuteContext& context) override;

  void OnLoaded(TCustomActionContext& context) override { RunOptionalEvent(u"OnLoaded", context); }
  void OnPropertiesChanged(TCustomActionContext& context) override {
    RunOptionalEvent(u"OnPropertiesChanged", context);
  }
  void RenameVariables(TCustomActionContext& context, const Ref<TStrings>& names) override;

private:
  struct TOutcome {
    TextView Event;
    bool HasRun = false;
    Variant Result;
    explicit operator bool() const { return HasRun && Result.ToBool(); }
    Text GetText() const { return Result.IsText() ? Result.ToText() : Text(); }
  };
  // A script without a text doesn't run, and so it never succeeds. The definition must have the script.
  // `otherwise` is the result of a script that says nothing.
  TOutcome RunEvent(TextView event, TCustomActionContext& context, TEventValues&& values = {},
                    const Variant& otherwise = true) {
    return RunEvent(event, context, values, otherwise);
  }
  TOutcome RunEvent(TextView event, TCustomActionContext& context, TEventValues& values,
                    const Variant& otherwise = true);
  bool TellIfFailed(const TOutcome& outcome);  // true when it hasn't
  bool RunOptionalEvent(TextView event, TCustomActionContext& context, TEventValues&& values = {});
  bool RunScript(const TPMUserScriptDef& script, TScriptParams& parameters, Variant& result);
  TScriptText TextOf(const TPMUserScriptDef& script, TScriptParams& parameters,
                     const TScriptLanguage& language);

  TPMScriptBasedAction& FAction;
  const Ref<const TPMUserActionDef> FDefinition;  // the action may get another one meanwhile
  bool FHasTakenOutput = true;
};

// ---- The events ----

bool TScriptedCode::Validate(TCustomActionValidateContext& context) {
  try {
    return bool(RunEvent(u"OnValidate", context));
  } catch (const std::exception& error) {
    context.AddError(u"Script", u"Script Execution Failed : " + MessageOf(error));
    return false;
  }
}

void TScriptedCode::RenameVariables(TCustomActionContext& context, const Ref<TStrings>& names) {
  RunOptionalEvent(u"OnRenameVariables", context,
                   {{u"Properties", FAction.GetPropertyStore()}, {u"List", names}});
}

Text TScriptedCode::GetExecutable(TCustomActionExecuteContext& context) {
  const TOutcome path = RunEvent(u"GetExecutablePath", context);
  if (!path.HasRun) Fail(u"GetExecutablePath failed.");
  if (path.GetText().empty()) Fail(u"No path to the executable has been provided.");
  return path.GetText();
}

Text TScriptedCode::GetStartingFolder(TCustomActionExecuteContext& context) {
  const TOutcome folder = RunEvent(u"GetStartDir", context);
  if (!folder.HasRun) Fail(u"GetStartDir script failed.");
  return folder.GetText();
}

bool TScriptedCode::GetEnvironmentBlock(TCustomActionExecuteContext& context,
                                        TCustomEnvironmentBlock& block) {
  const TOutcome outcome = RunEvent(u"GetEnvironmentBlock", context, {u"EnvironmentBlock", Ref<TObject>(&block)});
  if (!outcome.HasRun) Fail(u"GetEnvironmentVars script failed.");
  return true;
}

bool TScriptedCode::GetCommandLine(TCustomActionExecuteContext& context, TCommandLine& commandLine) {
  return TellIfFailed(RunEvent(u"GetCommandLine", context, {u"CommandLine", Ref<TObject>(&commandLine)}));
}

bool TScriptedCode::BeforeExecute(TCustomActionExecuteContext& context, TCommandLine& commandLine,
                                  TCustomProgramSettings& settings) {
  TEventValues values{{u"CommandLine", Ref<TObject>(&commandLine)},
                      {u"RedirectStdOut", true},
                      {u"RedirectStdErr", true},
                      {u"LiveCapture", false},
                      {u"HideWindow", true},
                      {u"WaitForCompletion", true}};
  const bool result = TellIfFailed(RunEvent(u"BeforeExecute", context, values));
  settings = {.RedirectStdOut = values[u"RedirectStdOut"].ToBool(),
              .RedirectStdErr = values[u"RedirectStdErr"].ToBool(),
              .LiveCapture = values[u"LiveCapture"].ToBool(),
              .HideWindow = values[u"HideWindow"].ToBool(),
              .WaitForCompletion = values[u"WaitForCompletion"].ToBool()};
  return result;
}

void TScriptedCode::OnStdOut(TCustomActionExecuteContext& context, const Text& text) {
  FHasTakenOutput &= RunOptionalEvent(u"OnStdOut", context, {u"Data", text});
}
void TScriptedCode::OnStdErr(TCustomActionExecuteContext& context, const Text& text) {
  FHasTakenOutput &= RunOptionalEvent(u"OnStdErr", context, {u"Data", text});
}
bool TScriptedCode::CheckExitCode(TCustomActionExecuteContext& context, int32_t exitCode) {
  return bool(RunEvent(u"OnInterpretResult", context, {u"iRes", exitCode}, exitCode == 0));
}
bool TScriptedCode::OnSuccess(TCustomActionExecuteContext& context, int32_t exitCode) {
  return bool(RunEvent(u"OnSuccess", context, {u"iRes", exitCode})) && FHasTakenOutput;
}
bool TScriptedCode::OnFailure(TCustomActionExecuteContext& context, int32_t exitCode) {
  return bool(RunEvent(u"OnFailure", context, {u"iRes", exitCode}, false)) && FHasTakenOutput;
}

bool TScriptedCode::InitialiseIterator(TCustomActionExecuteContext& context, const Ref<TStrings>& items) {
  return TellIfFailed(RunEvent(u"OnInitialiseIterator", context, {u"IteratorList", items}));
}

Variant TScriptedCode::GetCurrentValue(TCustomActionExecuteContext& context, const Ref<TStrings>& items,
                                       int32_t iteration) {
  const TOutcome value =
      RunEvent(u"OnGetCurrentValue", context, {{u"IteratorList", items}, {u"CurrentIteration", iteration}}, {});
  if (!value.HasRun) throw EIteratorException(u"OnGetCurrentValue script failed.");
  return value.Result;
}

bool TScriptedCode::IsVariableCompulsory(TCustomActionExecuteContext& context) {
  const TOutcome answer = RunEvent(u"IsVariableCompulsory", context);
  if (!answer.HasRun) throw EIteratorException(u"IsVariableCompulsory script failed.");
  return answer.Result.ToBool();
}

// ---- Running a script ----

// False when the script has failed.
bool TScriptedCode::RunOptionalEvent(TextView event, TCustomActionContext& context, TEventValues&& values) {
  auto* script = FindNamed(FDefinition->Scripts, event);
  if (!script || Trim(script->Code.GetText()).empty()) return true;
  try {
    return RunEvent(event, context, values).HasRun;
  } catch (const std::exception& error) {
    throw Exception(Concat({event, u" script execution failed : ", MessageOf(error)}));
  }
}

TScriptedCode::TOutcome TScriptedCode::RunEvent(TextView event, TCustomActionContext& context,
                                                TEventValues& values, const Variant& otherwise) {
  auto* script = FindNamed(FDefinition->Scripts, event);
  if (!script) throw Exception(Concat({event, u" Script not found!"}));
  TOutcome outcome{.Event = event, .Result = otherwise};
  if (Trim(script->Code.GetText()).empty()) {
    if (FAction.GetActionContext()) FAction.LogError(event, u" has an empty script, which counts as failed.");
    return outcome;
  }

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
  exchange([](TScriptParam& parameter, Variant& value) { parameter.Value = std::move(value); });
  Variant result;
  outcome.HasRun = RunScript(*script, parameters, result);
  if (!result.IsEmptyOrNull()) outcome.Result = result;
  exchange([](TScriptParam& parameter, Variant& value) { value = std::move(parameter.Value); });
  return outcome;
}

// The script itself may have told why.
bool TScriptedCode::TellIfFailed(const TOutcome& outcome) {
  if (outcome) return true;
  if (outcome.HasRun && FAction.GetErrors().empty())
    FAction.LogError(u"The script ", outcome.Event, u" has returned False");
  return false;
}

// The text of a script, with the common scripts of the action and of the package.
TScriptText TScriptedCode::TextOf(const TPMUserScriptDef& script, TScriptParams& parameters,
                                  const TScriptLanguage& language) {
  TScriptText text;
  auto addOwn = [&] { text.Add({}, script.Code.GetText()); };
  if (!language.RunsWhole) {
    text.AddFrame(language.GetHeader(script.Name, parameters));
    addOwn();
    text.AddFrame(language.GetFooter(parameters.GetScriptType()));
  }
  const auto package = CustomActionServices()->GetActionPackage(FAction.GetActionTypeID());
  if (const Text common = FDefinition->GetCommonScriptText(); !common.empty())
    text.Add(u"Action CommonScript", common);
  if (const Text common = package ? package->GetCommonScript(language.Name) : Text(); !common.empty())
    text.Add(u"Package Common Script", common);
  if (language.RunsWhole) addOwn();
  text.AddUnits(language, &FAction);
  return text;
}

bool TScriptedCode::RunScript(const TPMUserScriptDef& script, TScriptParams& parameters, Variant& result) {
  const TSecretsInSight secrets;
  for (auto& property : *FAction.GetPropertyStore())
    if (property.IsEncrypted()) TSecretsInSight::Add(property.GetText());

  auto run = [&](TPMScriptEngine& engine) {
    const TScriptText text = TextOf(script, parameters, engine.GetLanguage());
    engine.SetDisableVariables(true);  // a package can't know what a project calls its own
    result = engine.Execute(text, script.Name, parameters);
  };
  const Text language = FDefinition->ScriptLanguage;
  if (FAction.GetActionContext()) return RunTellingErrors(FAction, {script.Name, language}, run);
  run(*BoundScriptEngine(FAction, language, false));
  return true;
}

}  // namespace

Ref<TObject> TPMScriptBasedAction::GetCode() { return Make<TScriptedCode>(*this); }

}  // namespace Orvane
