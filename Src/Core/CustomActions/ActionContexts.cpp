#include "Core/CustomActions/ActionContexts.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/Options/OptionsService.h"
#include "Core/Variables/SecretsInSight.h"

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

// ---- What all contexts have ----

void TCustomActionContext::Describe(ClassBuilder<TCustomActionContext>& c) {
  using T = TCustomActionContext;
  c.Published(u"Properties", &T::GetProperties);
  c.Published(u"ActionInfo", &T::GetActionInfo);
  c.Method(u"GetOptions", &T::GetOptions);
  c.Method(u"GetVariablesList", &T::GetVariablesList);
  c.Method(
      u"EncryptString", +[](T& t, const Text& text) { return t.Action().EncryptString(text); });
  c.Method(
      u"DecryptString", +[](T& t, const Text& text) {
        const Text plain = t.Action().DecryptString(text);
        TSecretsInSight::Add(plain);
        return plain;
      });
}

TPMBaseUserAction& TCustomActionContext::Action() const {
  if (!FAction) throw Exception(u"The context can only be used until the script has ended");
  return *FAction;
}

Ref<TObject> TCustomActionContext::GetOptions(const Text& category, const Text& name) {
  return OptionsService()->GetOptions(category, name);
}

Ref<TStrings> TCustomActionContext::GetVariablesList(bool updatableOnly) {
  auto names = Make<TStrings>();
  Action().GetVariablesList(*names, updatableOnly);
  return names;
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
  c.Method(u"GetVariable", &T::GetVariable);
  c.Method(
      u"SetVariable", +[](T& t, const Text& name, const Variant& value) {
        const bool isSecret = value.CanConvertToText() && TSecretsInSight::AreIn(value.ToText());
        t.Action().SetVariable(name, value, isSecret);
      });
  c.Method(
      u"SendProgressMessage",
      +[](T& t, const Text& text, int32_t percent) { t.Action().SendProgress(text, percent); });
  c.Method(
      u"StartMessageGroup", +[](T& t, const Text& name) {
        t.Action().StartMessageGroup(name, TMessageGroupType::gtMessages, TStatusTag::Information);
      });
  c.Method(
      u"EndMessageGroup", +[](T& t) { t.Action().EndMessageGroup(); });
  c.Method(
      u"SendStringMetric", +[](T& t, const Text& category, const Text& metric, const Text& value) {
        t.Action().SendMetricString(category, metric, value, false);
      });
  c.Method(
      u"SendIntegerMetric", +[](T& t, const Text& category, const Text& metric, int32_t value) {
        t.Action().SendMetricInt(category, metric, value, false);
      });
  c.Method(
      u"SetLogTitle", +[](T& t, const Text& title) { t.Action().SetLogTitle(title); });
}

Variant TCustomActionExecuteContext::GetVariable(const Text& name) {
  const Variant value = Action().GetVariableValue(name);
  if (Action().IsVariableSecret(name) && value.CanConvertToText()) TSecretsInSight::Add(value.ToText());
  return value;
}

bool TCustomActionExecuteContext::ExecuteScriptEvent(const Text& name) {
  TPMBaseUserAction& action = Action();
  auto script = action.GetScriptByName(name);
  if (!script || !script->HasText()) return bool(script);
  auto set = [&](TextView parameter, const Variant& value) {
    if (TScriptParam* found = script->GetParams().GetParamByName(parameter)) found->Value = value;
  };
  set(u"Action", Ref<TPMBaseUserAction>(&action));
  set(u"ActionProperties", action.GetPropertyStore());
  const Finally released([&] {  // or the script would hold its own action
    set(u"Action", Variant::Null());
    set(u"ActionProperties", Variant::Null());
  });
  Variant result;
  return action.ExecuteScript(name, result);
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
  Action();  // the list of errors lasts no longer
  FErrors.AddError(property, TSecretsInSight::Hide(message));
}

void TCustomActionValidateContext::AddOptionsError(const Text& message) {
  const auto package = CustomActionServices()->GetActionPackage(Action().GetActionTypeID());
  if (!package) return;
  Text name = package->Options.OptionTitle;
  if (!PosText(u"options", name)) name = Concat({Trim(name), u" Options"});
  FErrors.AddError(name, TSecretsInSight::Hide(message), package->Options.OptionTitle);
}

bool TCustomActionValidateContext::CheckExpression(const Text& property, const Text& value, bool isRequired) {
  try {
    if (!Action().ExpandExpression(value).empty() || !isRequired) return true;
    AddError(property, Concat({u"Property ", property, u" cannot be blank!"}));
  } catch (const Exception& error) {
    AddError(property, error.Message());
  }
  return false;
}

}  // namespace Orvane
