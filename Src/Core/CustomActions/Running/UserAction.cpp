#include "Core/CustomActions/Running/UserAction.h"

#include "Core/Actions/BaseIterator.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Running/ActionContexts.h"
#include "Runtime/NameSearch.h"

namespace Orvane {

void TPMBaseUserAction::Describe(ClassBuilder<TPMBaseUserAction>& c) {
  using T = TPMBaseUserAction;
  c.Base<TPMCodedAction>();
  c.Computed<Text>(
      u"CustomActionName",
      [](const T& action) {
        return action.FDefinition ? action.FDefinition->Name : action.FCustomActionName;
      },
      [](T& action, const Text& value) { action.FCustomActionName = value; });
  c.ReadOnly({u"CustomActionName"});
  c.NotSearched({u"ActionTypeID", u"CustomActionName"});
}

// ---- The definition ----

TPMUserActionBaseType TPMBaseUserAction::GetBaseActionType() const {
  return FDefinition ? FDefinition->BaseType : TPMUserActionBaseType::StandardAction;
}

void TPMBaseUserAction::SetActionTypeID(const Text& value) {
  TPMCodedAction::SetActionTypeID(value);
  FindDefinition();
}

void TPMBaseUserAction::ReloadFromActionDef() {
  TPMCodedAction::ReloadFromActionDef();
  FindDefinition();
}

// An action that is now implemented in another way needs an object of another class: the project has to be
// loaded anew.
void TPMBaseUserAction::FindDefinition() {
  auto definition = CustomActionServices()->GetActionDef(GetActionTypeID());
  const bool isOurs = definition && CustomActionServices()->GetActionClass(*definition) == &GetClass();
  SetDefinition(isOurs ? definition : nullptr);
}

void TPMBaseUserAction::SetDefinition(Ref<const TPMUserActionDef> value) {
  if (value == FDefinition) return;
  FKeptValues = TakeStoredValues(*this, GetStoredValues());
  if (FDefinition) FCustomActionName = FDefinition->Name;
  FIsInvalid = FDefinition && !value;
  FDefinition = std::move(value);
  SetProperties({});
  if (!FDefinition) return;

  FStoredName = FDefinition->SerializeAs;
  SetProperties({FDefinition->Properties.begin(), FDefinition->Properties.end()});
  for (auto& [name, type, text, mustStore] : std::exchange(FKeptValues, {})) UpdateProperty(name, text);
  EventsChanged();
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

Text TPMBaseUserAction::GetActionName() const {
  if (FDefinition) return FDefinition->Name;
  if (FIsInvalid) return u"Invalid Action (Action Definition Not Found)";
  return FCustomActionName.empty() ? FStoredName : FCustomActionName;
}

void TPMBaseUserAction::GetHiddenProperties(TStrings& properties) const {
  TPMCodedAction::GetHiddenProperties(properties);
  if (RunsProgram()) return;
  for (TextView name : {u"EnableTimeout", u"TimeoutLength", u"TerminateOnTimeout", u"ProcessPriority",
                        u"ProcessorAffinity", u"ExpandImpersonationToken", u"UseErrorDialogMonitor"})
    properties.Add(Text(name));
}

// ---- The scripts that users of the action write ----

static ScriptEvent EventOf(const TPMUserActionEventDef& definition) {
  ScriptEvent event{definition.Name, {{u"ActionProperties", u"PropertyStore"}}};
  for (auto& [name, type] : definition.Parameters)
    event.Parameters.push_back({name, {}, type == TPMEventParamType::ptInOut ? Passing::InOut : Passing::In});
  return event;
}

ClassInfo::TEvents TPMBaseUserAction::GetEvents() const {
  const ClassInfo& type = IsLoopAction() ? ClassInfo::Of<TPMBaseIterator>() : GetClass();
  ClassInfo::TEvents events = type.Events();
  if (!FDefinition) return events;
  for (auto& definition : FDefinition->Events) {
    auto event = std::make_shared<const ScriptEvent>(EventOf(definition));
    const int32_t known = IndexOfNamed(events, definition.Name, &ScriptEvent::Name);
    if (known < 0) events.push_back(std::move(event));
    else events[size_t(known)] = std::move(event);  // in place of one that all actions have
  }
  return events;
}

// ---- Running ----

void TPMBaseUserAction::StartAction(const Ref<IPMActionContext>& context) {
  FDecision = false;  // also if it is skipped then
  TPMCodedAction::StartAction(context);
}

bool TPMBaseUserAction::Execute() {
  if (!FDefinition) Fail(u"Action Definition Missing for this Action!");
  if (!IsLoopAction()) TellMissingProperties();  // a loop comes here for each pass
  const bool result = TPMCodedAction::Execute();
  const bool isDecision = GetBaseActionType() == TPMUserActionBaseType::DecisionAction;
  if (isDecision && !FDecision) SetActionStatus(TPMActionStatus::bsCompletedSkipped);
  return result;
}

void TPMBaseUserAction::TellMissingProperties() {
  for (auto& property : FDefinition->Properties) {
    const auto own = property.IsRequired ? GetPropertyStore()->Find(property.Name) : nullptr;
    if (own && Trim(own->GetText()).empty())
      LogWarning(u"The required property ", property.Name, u" has not been set");
  }
}

bool TPMBaseUserAction::ExecuteCode(TCustomActionExecuteContext& context) {
  switch (GetBaseActionType()) {
    case TPMUserActionBaseType::ExecuteProgramAction:
      return RunProgram(*GetCodeAs<ICustomExecuteAction>(), context);
    case TPMUserActionBaseType::IteratorAction: {
      const Finally shown([this] { ShowLoop(); });
      return FLoop.Execute({*GetCodeAs<ICustomIteratorAction>(), context});
    }
    case TPMUserActionBaseType::DecisionAction:
      FDecision = TPMCodedAction::ExecuteCode(context);
      return true;
    default:
      return TPMCodedAction::ExecuteCode(context);
  }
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

void TPMBaseUserAction::ShowLoop() {
  if (auto shown = Cast<TPMBaseUserAction>(GetInjected())) shown->FLoop.CopyStatus(FLoop);
}

Text TPMBaseUserAction::GetStatusText() const {
  const Text text = TPMCodedAction::GetStatusText();
  return IsLoopAction() ? FLoop.GetStatusText(text) : text;
}

bool TPMBaseUserAction::Validate(TPMActionValidationError& error) {
  if (FDefinition) return TPMCodedAction::Validate(error);
  error.AddError(u"Action", u"Action Definition (pmap) Missing for this action.");
  return false;
}

bool TPMBaseUserAction::ValidateCode(TCustomActionValidateContext& context) {
  switch (GetBaseActionType()) {
    case TPMUserActionBaseType::ExecuteProgramAction:
      return GetCodeAs<ICustomExecuteAction>()->Validate(context);
    case TPMUserActionBaseType::IteratorAction:
      return GetCodeAs<ICustomIteratorAction>()->Validate(context);
    default:
      return TPMCodedAction::ValidateCode(context);
  }
}

void TPMBaseUserAction::Updated() {
  if (!FDefinition) throw Exception(u"[PropertiesChanged] Action Definition Missing for this Action!");
  TPMCodedAction::Updated();
}

// ---- Storing ----

std::vector<TStoredValue> TPMBaseUserAction::GetStoredValues() const {
  return FDefinition ? TPMCodedAction::GetStoredValues() : FKeptValues;
}

void TPMBaseUserAction::SetSerializeAs(TextView name) {
  if (!FDefinition) FStoredName = name;
}

bool TPMBaseUserAction::HasProperty(const Text& name) const {
  return !FDefinition || TPMCodedAction::HasProperty(name);
}

bool TPMBaseUserAction::UpdateProperty(const Text& name, const Text& value) {
  if (FDefinition) return TPMCodedAction::UpdateProperty(name, value);
  FKeptValues.push_back({name, TCustomPropType::ptString, value, true});
  return true;
}

}  // namespace Orvane
