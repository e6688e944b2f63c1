#pragma once

#include "Core/CustomActions/Running/UserAction.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/Finally.h"

namespace Orvane {

class TPMFileSetWrapperImpl;
class TPMUserOptionsObject;

// An action of a package as its own code sees it: what every action has, and the properties of its definition
// by their bare names. These come first, but for Enabled, IgnoreFailure and Description.
class TPMUserActionInfo : public TPMInterfacedDispatchWrapper {
public:
  explicit TPMUserActionInfo(Ref<TPMCodedAction> action) : FAction(std::move(action)) {}
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;
  TObject& GetImplementation() override { return *FAction; }

private:
  static constexpr int FirstOfStore = 1 << 16;
  TPropertyStore& Store() const { return *FAction->GetPropertyStore(); }

  const Ref<TPMCodedAction> FAction;
};

// A script that users of an action have written for one of its events.
class TPMCustomScriptEventWrapper : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMCustomScriptEventWrapper>& c);
  explicit TPMCustomScriptEventWrapper(Ref<TBuildScript> script);

private:
  Text GetEventName() const;
  int32_t GetParameterCount() const;
  Text GetParameterName(int32_t index);  // empty when there is none
  Variant GetParameterValue(const Text& name);
  void SetParameterValue(const Text& name, const Variant& value);

  const Ref<TBuildScript> FScript;
};

// The events that the definition of an action declares.
class TPMCustomActionEventsWrapper : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMCustomActionEventsWrapper>& c);
  explicit TPMCustomActionEventsWrapper(Ref<TPMBaseUserAction> action) : FAction(std::move(action)) {}

protected:
  TextView GetDefaultMember() const override { return u"ActionEvents"; }

private:
  int32_t GetCount() const { return int32_t(FAction->GetActionDef()->Events.size()); }
  // These answer null when there is none.
  Ref<TPMCustomScriptEventWrapper> GetActionEvent(int32_t index);
  Ref<TPMCustomScriptEventWrapper> GetActionEventByName(const Text& name);

  const Ref<TPMBaseUserAction> FAction;
};

// A set of options that a package has defined.
class TPMCustomOptionsObjectWrapper : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMCustomOptionsObjectWrapper>& c);
  explicit TPMCustomOptionsObjectWrapper(Ref<TPMUserOptionsObject> options) : FOptions(std::move(options)) {}

private:
  const Text& GetCategory() const;
  const Text& GetName() const;
  const Text& GetSearchKeywords() const;
  Ref<TPropertyStore> GetProperties() const;

  const Ref<TPMUserOptionsObject> FOptions;
};

// What the code of an action is given as "Context" for one call, and may use until the call has ended. All
// that scripts can do there stands in docs/custom-actions.md; compiled code works with the action itself.
class TCustomActionContext : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TCustomActionContext>& c);
  explicit TCustomActionContext(TPMCodedAction& action) : FAction(&action) {}

  Ref<TPMCodedAction> GetAction() const;  // raises when the call has ended
  Ref<TPropertyStore> GetProperties() const { return GetAction()->GetPropertyStore(); }
  Ref<TPMCustomOptionsObjectWrapper> GetOptions(const Text& category, const Text& name);  // null: none
  Ref<TStrings> GetVariablesList(bool updatableOnly);
  // Runs what users have written for an event. False when it fails, or there is no such event.
  bool ExecuteScriptEvent(const Text& name);
  Ref<TPMCustomActionEventsWrapper> GetEvents() const;  // null where there are none
  void Detach();

private:
  Ref<TObject> GetActionInfo() const;
  Text DecryptString(const Text& text);
  // A set by the place that it has among all, as long as it has that name. -1 and null: there is none.
  int GetPropSetID(const Text& name);
  Ref<TPMPropertySetObject> GetPropSetValue(const Text& name, int id);
  int GetFileSetID(const Text& name);
  Ref<TPMFileSetWrapperImpl> GetFileSetValue(const Text& name, int id);

  mutable std::mutex FLock;  // guards the action: code may be told to end while it does
  Ref<TPMCodedAction> FAction;
};

class TCustomActionExecuteContext : public TCustomActionContext {
public:
  using TCustomActionContext::TCustomActionContext;
  static void Describe(ClassBuilder<TCustomActionExecuteContext>& c);

private:
  bool GetIsStopSignalled() const { return GetAction()->IsStopSignalled(); }
  void SendLogMessage(std::span<const Variant> arguments) { GetAction()->SendMessageFromScript(arguments); }
  Text ExpandExpression(std::span<const Variant> arguments) {
    return GetAction()->ExpandExpressionFromScript(arguments);
  }
  Variant GetVariable(const Text& name);
  void SetVariable(const Text& name, const Variant& value);
};

class TCustomActionValidateContext : public TCustomActionContext {
public:
  static void Describe(ClassBuilder<TCustomActionValidateContext>& c);
  TCustomActionValidateContext(TPMCodedAction& action, TPMActionValidationError& errors)
      : TCustomActionContext(action), FErrors(errors) {}
  void AddError(const Text& property, const Text& message);
  void AddOptionsError(const Text& message);  // the fault is in the options of the package
  // Whether the references in a text can be resolved. It tells if not.
  bool CheckExpression(const Text& property, const Text& value, bool isRequired);

private:
  TPMActionValidationError& FErrors;
};

// Scripts may keep the context, but can do nothing with it afterwards.
template <class Context, class Work, class... Further>
auto WithContext(TPMCodedAction& action, const Work& work, Further&... further) {
  const auto context = Make<Context>(action, further...);
  const Finally ended([&] { context->Detach(); });
  return work(*context);
}

}  // namespace Orvane
