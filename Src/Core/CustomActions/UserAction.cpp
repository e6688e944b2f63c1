#include "Core/CustomActions/UserAction.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/CustomActions/ActionContexts.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/DescriptionFormat.h"
#include "Core/CustomActions/NamedDefinitions.h"
#include "Core/Utils/HostHooks.h"

namespace Orvane {

void TPMBaseUserAction::Describe(ClassBuilder<TPMBaseUserAction>& c) {
  using T = TPMBaseUserAction;
  c.Base<TPMMultiExecAction>();
  c.Computed<Text>(
      u"CustomActionName", [](const T& action) { return action.GetActionName(); },
      [](T& action, const Text& value) { action.FCustomActionName = value; });
  c.ReadOnly({u"CustomActionName"});
  c.NotSearched({u"ActionTypeID", u"CustomActionName"});
}

// ---- The definition ----

TPMUserActionBaseType TPMBaseUserAction::GetBaseActionType() const {
  return FDefinition ? FDefinition->BaseType : TPMUserActionBaseType::StandardAction;
}

void TPMBaseUserAction::SetActionTypeID(const Text& value) {
  TPMMultiExecAction::SetActionTypeID(value);
  ReloadFromActionDef();
}

void TPMBaseUserAction::ReloadFromActionDef() {
  SetDefinition(CustomActionServices()->GetActionDef(GetActionTypeID()));
}

void TPMBaseUserAction::SetDefinition(Ref<const TPMUserActionDef> value) {
  if (value == FDefinition) return;
  FKeptValues = GetStoredValues();
  if (FDefinition) FCustomActionName = FDefinition->Name;
  FDefinition = std::move(value);
  FProperties = Make<TPropertyStore>();
  if (!FDefinition) return;

  FStoredName = FDefinition->SerializeAs;
  for (auto& property : FDefinition->Properties)
    if (!FProperties->Find(property.Name)) FProperties->Add(property);
  for (auto& [name, type, text, mustStore] : std::exchange(FKeptValues, {})) UpdateProperty(name, text);
  AddEventScripts();
}

TPMActionType TPMBaseUserAction::GetActionType() const {
  switch (GetBaseActionType()) {
    case TPMUserActionBaseType::IteratorAction:
      return TPMActionType::atIteratorAction;
    case TPMUserActionBaseType::DecisionAction:
      return TPMActionType::atIfThenAction;
    default:
      return TPMActionType::atStandardAction;
  }
}

Text TPMBaseUserAction::GetActionName() const { return FDefinition ? FDefinition->Name : FCustomActionName; }

Text TPMBaseUserAction::GetFormattedDescription() const {
  return FDefinition ? FormatDescription(*FDefinition, *FProperties) : GetActionName();
}

void TPMBaseUserAction::GetHiddenProperties(TStrings& properties) const {
  TPMMultiExecAction::GetHiddenProperties(properties);
  if (RunsProgram()) return;
  for (TextView name : {u"EnableTimeout", u"TimeoutLength", u"TerminateOnTimeout", u"ProcessPriority",
                        u"ProcessorAffinity", u"ExpandImpersonationToken", u"UseErrorDialogMonitor"})
    properties.Add(Text(name));
}

// ---- The scripts that users of the action write ----

void TPMBaseUserAction::AddActionScripts() {
  TPMMultiExecAction::AddActionScripts();
  if (FDefinition) AddEventScripts();
}

void TPMBaseUserAction::AddEventScripts() {
  if (IsLoopAction()) AddIteratorScriptsInConstructor(*this);
  for (auto& event : FDefinition->Events) {
    auto script = AddScript(event.Name);
    script->GetParams().Clear();
    InitialiseScriptParams(*script);
  }
}

void TPMBaseUserAction::InitialiseScriptParams(TBuildScript& script) const {
  using enum TScriptParamType;
  TPMMultiExecAction::InitialiseScriptParams(script);
  if (IsLoopAction()) InitialiseIteratorScriptParams(script);
  auto* event = FDefinition ? FindNamed(FDefinition->Events, script.GetName()) : nullptr;
  if (!event) return;
  TScriptParams& params = script.GetParams();
  params.Clear();
  params.AddParam(u"Action", ptConst);
  params.AddParam(u"ActionProperties", ptConst, u"PropertyStore");
  for (auto& parameter : event->Parameters)
    params.AddParam(parameter.Name, parameter.ParamType == TPMEventParamType::ptInOut ? ptVar : ptConst);
}

// ---- Running ----

void TPMBaseUserAction::StartAction(const Ref<IPMActionContext>& context) {
  FDecision = false;  // also if it is skipped then
  TPMMultiExecAction::StartAction(context);
}

bool TPMBaseUserAction::Execute() {
  TPMMultiExecAction::Execute();
  if (!FDefinition) Fail(u"Action Definition Missing for this Action!");
  const bool result = TryOrFail(u"Error executing action : ", [this] {
    return WithContext<TCustomActionExecuteContext>(
        *this, [this](auto& context) { return DoCustomExecute(context); });
  });
  const bool isDecision = GetBaseActionType() == TPMUserActionBaseType::DecisionAction;
  if (isDecision && !FDecision) SetActionStatus(TPMActionStatus::bsCompletedSkipped);
  return result;
}

TPMNextAction TPMBaseUserAction::GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) {
  if (IsLoopAction()) {
    const TPMNextAction next = FLoop.GetNextActionSource(state);
    ShowLoop();
    return next;
  }
  const bool decidesAgainst = GetBaseActionType() == TPMUserActionBaseType::DecisionAction && !FDecision &&
                              state == TPMNextActionSourceState::nsBeforeChildren;
  return decidesAgainst ? TPMNextAction::naDelegateToParent : proposed;
}

bool TPMBaseUserAction::ExecuteLoop(IUserActionItems& items) {
  const Finally shown([this] { ShowLoop(); });
  return FLoop.Execute(items);
}

void TPMBaseUserAction::ShowLoop() {
  if (auto shown = Cast<TPMBaseUserAction>(GetInjected())) shown->FLoop.CopyStatus(FLoop);
}

Text TPMBaseUserAction::GetStatusText() const {
  const Text text = TPMMultiExecAction::GetStatusText();
  return IsLoopAction() ? FLoop.GetStatusText(text) : text;
}

bool TPMBaseUserAction::Validate(TPMActionValidationError& error) {
  if (!FDefinition) {
    error.AddError(u"Action", u"Action Definition (pmap) Missing for this action.");
    return false;
  }
  try {
    return WithContext<TCustomActionValidateContext>(
        *this, [this](auto& context) { return DoCustomValidate(context); }, error);
  } catch (const std::exception& raised) {
    error.AddError(u"Error Validating action :", ReplaceAll(FromUtf8(raised.what()), CrLf, u" "));
    return false;
  }
}

// ---- At design time ----

void TPMBaseUserAction::DoAtDesignTime(TextView event,
                                       const std::function<void(TCustomActionContext& context)>& work) {
  if (!FDefinition) return;
  Text message;
  try {
    return WithContext<TCustomActionContext>(*this, work);
  } catch (const std::exception& raised) {
    message = Concat({u"Error occured in ", event, u" action event:\r\n", FromUtf8(raised.what())});
  }
  try {
    ReportGlobalError(message);
  } catch (const Exception&) {
    // The host wants to hear of nothing; the project shall load all the same.
  }
}

void TPMBaseUserAction::Loaded() {
  TPMMultiExecAction::Loaded();
  DoAtDesignTime(u"OnLoaded", [this](auto& context) { DoCustomLoaded(context); });
}

void TPMBaseUserAction::Updated() {
  if (!FDefinition) throw Exception(u"[PropertiesChanged] Action Definition Missing for this Action!");
  try {
    WithContext<TCustomActionContext>(*this, [this](auto& context) { DoCustomPropertiesChanged(context); });
  } catch (const std::exception& raised) {
    throw Exception(u"Error calling OnPropertiesChanged : " + FromUtf8(raised.what()));
  }
}

// ---- Storing ----

std::vector<TPMBaseUserAction::TStoredValue> TPMBaseUserAction::GetStoredValues() const {
  if (!FDefinition) return FKeptValues;
  static constexpr TCustomPropType types[] = {TCustomPropType::ptString,   TCustomPropType::ptStrings,
                                              TCustomPropType::ptInteger,  TCustomPropType::ptString,
                                              TCustomPropType::ptDateTime, TCustomPropType::ptDouble};
  std::vector<TStoredValue> values;
  for (auto& property : *FProperties) {
    Text text = property.GetText();
    if (property.IsEncrypted() && !text.empty()) text = EncryptString(text);
    values.push_back(
        {property.Name(), types[size_t(property.Type())], std::move(text), property.MustStore()});
  }
  return values;
}

void TPMBaseUserAction::WriteProperties(ICustomPropertyWriter& writer) const {
  for (auto& value : GetStoredValues())
    writer.WriteProperty(value.Name, value.Type, value.Value, value.MustStore);
}

void TPMBaseUserAction::SetSerializeAs(const Text& value) {
  if (!FDefinition) FStoredName = value;
}

bool TPMBaseUserAction::HasProperty(const Text& name) const {
  return !FDefinition || FProperties->Find(name);
}

void TPMBaseUserAction::UpdateProperty(const Text& name, const Text& value) {
  if (!FDefinition) {
    FKeptValues.push_back({name, TCustomPropType::ptString, value, true});
    return;
  }
  TStoreProperty* property = FProperties->Find(name);
  if (!property) return;  // the definition no longer has it
  if (!property->IsEncrypted() || value.empty()) return property->SetText(value);
  try {
    property->SetText(DecryptString(value));
  } catch (const Exception&) {
    property->SetText({});  // like every secret that can't be deciphered
  }
}

}  // namespace Orvane
