#include "Core/CustomActions/Running/ActionContexts.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Running/ActionInfo.h"
#include "Core/Options/CustomOptions.h"
#include "Core/Options/OptionsService.h"
#include "Core/ProjectObjects/FileSets/FileSetService.h"
#include "Core/ProjectObjects/PropertySetService.h"
#include "Core/Utils/SecretsInSight.h"

namespace Orvane {

// ---- The action ----

int TPMUserActionInfo::GetIDOfName(TextView name) {
  const bool isOfEveryAction =
      SameText(name, u"Enabled") || SameText(name, u"IgnoreFailure") || SameText(name, u"Description");
  const int own = isOfEveryAction ? UnknownName : Store().GetIDOfName(name);
  return own == UnknownName ? TPMInterfacedDispatchWrapper::GetIDOfName(name) : FirstOfStore + own;
}

ScriptMember TPMUserActionInfo::KindOf(int id) {
  return id < FirstOfStore ? TPMInterfacedDispatchWrapper::KindOf(id) : ScriptMember::Value;
}

Variant TPMUserActionInfo::Invoke(int id, std::span<const Variant> arguments) {
  if (id < FirstOfStore) return TPMInterfacedDispatchWrapper::Invoke(id, arguments);
  return Store().Invoke(id - FirstOfStore, arguments);
}

void TPMUserActionInfo::Put(int id, const Variant& value, std::span<const Variant> indexes) {
  if (id < FirstOfStore)
    TPMInterfacedDispatchWrapper::Put(id, value, indexes);
  else
    Store().Put(id - FirstOfStore, value, indexes);
}

// ---- Events ----

void TPMCustomScriptEventWrapper::Describe(ClassBuilder<TPMCustomScriptEventWrapper>& c) {
  using T = TPMCustomScriptEventWrapper;
  c.Published(u"EventName", &T::GetEventName);
  c.Published(u"ParameterCount", &T::GetParameterCount);
  c.Method(u"ParameterNames", &T::GetParameterName);
  c.Indexed(u"ParameterValues", &T::GetParameterValue, &T::SetParameterValue);
}

TPMCustomScriptEventWrapper::TPMCustomScriptEventWrapper(Ref<TBuildScript> script)
    : FScript(std::move(script)) {}

Text TPMCustomScriptEventWrapper::GetEventName() const { return FScript->GetName(); }
int32_t TPMCustomScriptEventWrapper::GetParameterCount() const { return FScript->GetParams().GetCount(); }

Text TPMCustomScriptEventWrapper::GetParameterName(int32_t index) {
  TScriptParam* parameter = FScript->GetParams().GetParam(index);
  return parameter ? parameter->Name : Text();
}

Variant TPMCustomScriptEventWrapper::GetParameterValue(const Text& name) {
  TScriptParam* parameter = FScript->GetParams().GetParamByName(name);
  return parameter ? parameter->Value : Variant::Null();
}

void TPMCustomScriptEventWrapper::SetParameterValue(const Text& name, const Variant& value) {
  if (TScriptParam* parameter = FScript->GetParams().GetParamByName(name)) parameter->Value = value;
}

void TPMCustomActionEventsWrapper::Describe(ClassBuilder<TPMCustomActionEventsWrapper>& c) {
  using T = TPMCustomActionEventsWrapper;
  c.Published(u"Count", &T::GetCount);
  c.Method(u"ActionEvents", &T::GetActionEvent);
  c.Method(u"ActionEventsByName", &T::GetActionEventByName);
}

Ref<TPMCustomScriptEventWrapper> TPMCustomActionEventsWrapper::GetActionEvent(int32_t index) {
  auto& events = FAction->GetActionDef()->Events;
  return index >= 0 && index < GetCount() ? GetActionEventByName(events[size_t(index)].Name) : nullptr;
}

Ref<TPMCustomScriptEventWrapper> TPMCustomActionEventsWrapper::GetActionEventByName(const Text& name) {
  auto script = FAction->GetScriptByName(name);
  return script ? Make<TPMCustomScriptEventWrapper>(script) : nullptr;
}

// ---- Options ----

void TPMCustomOptionsObjectWrapper::Describe(ClassBuilder<TPMCustomOptionsObjectWrapper>& c) {
  using T = TPMCustomOptionsObjectWrapper;
  c.Published(u"Category", &T::GetCategory).NotPublished();
  c.Published(u"Name", &T::GetName).NotPublished();
  c.Published(u"SearchKeywords", &T::GetSearchKeywords).NotPublished();
  c.Published(u"Properties", &T::GetProperties).NotPublished();
}

const Text& TPMCustomOptionsObjectWrapper::GetCategory() const { return FOptions->GetInfo().Category; }
const Text& TPMCustomOptionsObjectWrapper::GetName() const { return FOptions->GetName(); }
const Text& TPMCustomOptionsObjectWrapper::GetSearchKeywords() const {
  return FOptions->GetInfo().SearchKeyWords;
}
Ref<TPropertyStore> TPMCustomOptionsObjectWrapper::GetProperties() const {
  return FOptions->GetPropertyStore();
}

// ---- What all contexts have ----

void TCustomActionContext::Describe(ClassBuilder<TCustomActionContext>& c) {
  using T = TCustomActionContext;
  c.Published(u"Properties", &T::GetProperties);
  c.Published(u"ActionInfo", &T::GetActionInfo);
  c.Method(u"GetOptions", &T::GetOptions);
  c.Method(u"GetVariablesList", &T::GetVariablesList);
  c.Method(
      u"EncryptString", +[](T& t, const Text& text) { return t.GetAction()->EncryptString(text); });
  c.Method(u"DecryptString", &T::DecryptString);

  c.Method(
      u"GetProjectObjectService", +[](T& t) { return t.GetAction()->GetProjectObjectService(); });
  c.Method(
      u"GetPropertySetService", +[](T& t) { return t.GetAction()->GetPropertySetService(); });
  c.Method(
      u"GetFileSetService", +[](T& t) { return t.GetAction()->GetFileSetService(); });
  c.Method(u"GetPropSetID", &T::GetPropSetID).Method(u"GetPropSetValue", &T::GetPropSetValue);
  c.Method(u"GetFileSetID", &T::GetFileSetID).Method(u"GetFileSetValue", &T::GetFileSetValue);
}

Ref<TPMCodedAction> TCustomActionContext::GetAction() const {
  std::lock_guard lock(FLock);
  if (!FAction) throw Exception(u"The context can only be used until the script has ended");
  return FAction;
}

void TCustomActionContext::Detach() {
  Ref<TPMCodedAction> action;  // which may end here, without the lock
  std::lock_guard lock(FLock);
  std::swap(action, FAction);
}

Ref<TObject> TCustomActionContext::GetActionInfo() const {
  auto action = GetAction();
  if (Cast<TPMBaseUserAction>(action)) return Make<TPMUserActionInfo>(action);
  return Make<TPMActionInfo>(const_cast<TCustomActionContext*>(this));
}

Ref<TPMCustomOptionsObjectWrapper> TCustomActionContext::GetOptions(const Text& category, const Text& name) {
  auto options = Cast<TPMUserOptionsObject>(OptionsService()->GetOptions(category, name));
  return options ? Make<TPMCustomOptionsObjectWrapper>(options) : nullptr;
}

Ref<TStrings> TCustomActionContext::GetVariablesList(bool updatableOnly) {
  auto names = Make<TStrings>();
  GetAction()->GetVariablesList(*names, updatableOnly);
  return names;
}

Text TCustomActionContext::DecryptString(const Text& text) { return GetAction()->DecryptString(text); }

// ---- The sets of the project ----

int TCustomActionContext::GetPropSetID(const Text& name) {
  auto sets = GetAction()->GetPropertySetService();
  return sets ? sets->GetPropertySetIndex(name) : -1;
}

Ref<TPMPropertySetObject> TCustomActionContext::GetPropSetValue(const Text& name, int id) {
  auto sets = GetAction()->GetPropertySetService();
  auto set = sets ? sets->GetPropertySetByIndex(id) : nullptr;
  return set && SameText(set->GetName(), name) ? set : nullptr;
}

int TCustomActionContext::GetFileSetID(const Text& name) {
  auto sets = GetAction()->GetFileSetService();
  return sets ? sets->GetFileSetIndex(name) : -1;
}

Ref<TPMFileSetWrapperImpl> TCustomActionContext::GetFileSetValue(const Text& name, int id) {
  auto sets = GetAction()->GetFileSetService();
  auto set = sets ? sets->GetFileSetByIndex(id) : nullptr;
  return set && SameText(set->GetName(), name) ? set : nullptr;
}

// ---- Events ----

Ref<TPMCustomActionEventsWrapper> TCustomActionContext::GetEvents() const {
  auto action = Cast<TPMBaseUserAction>(GetAction());
  return action ? Make<TPMCustomActionEventsWrapper>(action) : nullptr;
}

bool TCustomActionContext::ExecuteScriptEvent(const Text& name) {
  const auto action = GetAction();
  auto script = action->GetScriptByName(name);
  if (!script || !script->HasText()) return bool(script);
  auto set = [&](TextView parameter, const Variant& value) {
    if (TScriptParam* found = script->GetParams().GetParamByName(parameter)) found->Value = value;
  };
  set(u"Action", action);
  set(u"ActionProperties", action->GetPropertyStore());
  const Finally released([&] {  // or the script would hold its own action
    set(u"Action", Variant::Null());
    set(u"ActionProperties", Variant::Null());
  });
  Variant result;
  return action->ExecuteScript(name, result);
}

// ---- While it runs ----

void TCustomActionExecuteContext::Describe(ClassBuilder<TCustomActionExecuteContext>& c) {
  using T = TCustomActionExecuteContext;
  c.Base<TCustomActionContext>();
  c.Published(u"IsStopSignalled", &T::GetIsStopSignalled);
  c.Published(u"Events", &T::GetEvents);
  c.Method(u"ExecuteScriptEvent", &T::ExecuteScriptEvent);

  c.Method(u"SendLogMessage", &T::SendLogMessage);
  c.Method(u"ExpandExpression", &T::ExpandExpression);
  c.Method(
      u"TryExpandExpression", +[](T& t, const Text& setting, const Text& text, bool failIfBlank) {
        Text expanded;
        return t.GetAction()->TryExpandExpression(setting, text, expanded, failIfBlank);
      });
  c.Method(u"GetVariable", &T::GetVariable).Method(u"SetVariable", &T::SetVariable);
  c.Method(
      u"SendProgressMessage",
      +[](T& t, const Text& text, int32_t percent) { t.GetAction()->SendProgress(text, percent); });
  c.Method(
      u"StartMessageGroup", +[](T& t, const Text& name) {
        t.GetAction()->StartMessageGroup(name, TMessageGroupType::gtMessages, TStatusTag::Information);
      });
  c.Method(
      u"EndMessageGroup", +[](T& t) { t.GetAction()->EndMessageGroup(); });
  c.Method(
      u"SendStringMetric", +[](T& t, const Text& category, const Text& metric, const Text& value) {
        t.GetAction()->SendMetricString(category, metric, value, false);
      });
  c.Method(
      u"SendIntegerMetric", +[](T& t, const Text& category, const Text& metric, int32_t value) {
        t.GetAction()->SendMetricInt(category, metric, value, false);
      });
  c.Method(
      u"SetLogTitle", +[](T& t, const Text& title) { t.GetAction()->SetLogTitle(title); });
}

Variant TCustomActionExecuteContext::GetVariable(const Text& name) {
  const auto action = GetAction();
  const Variant value = action->GetVariableValue(name);
  if (action->IsVariableSecret(name)) TSecretsInSight::AddMade(value);
  return value;
}

void TCustomActionExecuteContext::SetVariable(const Text& name, const Variant& value) {
  GetAction()->SetVariable(name, value, {.IsSecret = TSecretsInSight::AreIn(value)});
}

// ---- Validation ----

void TCustomActionValidateContext::Describe(ClassBuilder<TCustomActionValidateContext>& c) {
  using T = TCustomActionValidateContext;
  c.Base<TCustomActionContext>();
  c.Method(u"SendValidationErrorMessage", &T::AddError);
  c.Method(u"SendOptionsValidationError", &T::AddOptionsError);
  c.Method(u"CheckExpression", &T::CheckExpression);
}

void TCustomActionValidateContext::AddError(const Text& property, const Text& message) {
  GetAction();  // the list of errors lasts no longer
  FErrors.AddError(property, TSecretsInSight::Hide(message));
}

void TCustomActionValidateContext::AddOptionsError(const Text& message) {
  const auto package = CustomActionServices()->GetActionPackage(GetAction()->GetActionTypeID());
  if (!package) return;
  Text name = package->Options.OptionTitle;
  if (!PosText(u"options", name)) name = Concat({Trim(name), u" Options"});
  FErrors.AddError(name, TSecretsInSight::Hide(message), package->Options.OptionTitle);
}

bool TCustomActionValidateContext::CheckExpression(const Text& property, const Text& value, bool isRequired) {
  try {
    if (!GetAction()->ExpandExpression(value).empty() || !isRequired) return true;
    AddError(property, Concat({u"Property ", property, u" cannot be blank!"}));
  } catch (const Exception& error) {
    AddError(property, error.Message());
  }
  return false;
}

}  // namespace Orvane
