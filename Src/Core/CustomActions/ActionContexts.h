#pragma once

#include "Core/CustomActions/UserAction.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/Finally.h"

namespace Orvane {

class TPMOptionsObject;

// An action of a package as its own code sees it: what every action has, and the properties of its definition
// by their bare names. These come first, but for Enabled, IgnoreFailure and Description.
class TPMUserActionInfo : public TPMInterfacedDispatchWrapper {
public:
  explicit TPMUserActionInfo(Ref<TPMBaseUserAction> action) : FAction(std::move(action)) {}
  int GetIDOfName(TextView name) override;
  ScriptMember KindOf(int id) override;
  Variant Invoke(int id, std::span<const Variant> arguments) override;
  void Put(int id, const Variant& value, std::span<const Variant> indexes = {}) override;
  TObject& GetImplementation() override { return *FAction; }

private:
  static constexpr int FirstOfStore = 1 << 16;
  TPropertyStore& Store() const { return *FAction->GetPropertyStore(); }

  const Ref<TPMBaseUserAction> FAction;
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

private:
  int32_t GetCount() const { return int32_t(FAction->GetActionDef()->Events.size()); }
  // These answer null when there is none.
  Ref<TPMCustomScriptEventWrapper> GetActionEvent(int32_t index);
  Ref<TPMCustomScriptEventWrapper> GetActionEventByName(const Text& name);

  const Ref<TPMBaseUserAction> FAction;
};

// What the code of a package is given as "Context" for one call, and may use until the call has ended. All
// that it can do there stands in docs/custom-actions.md.
class TCustomActionContext : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TCustomActionContext>& c);
  explicit TCustomActionContext(TPMBaseUserAction& action) : FAction(&action) {}
  void Detach() { FAction = nullptr; }

protected:
  TPMBaseUserAction& Action() const;  // raises when the call has ended

private:
  Ref<TPropertyStore> GetProperties() const { return Action().GetPropertyStore(); }
  Ref<TPMUserActionInfo> GetActionInfo() const { return Make<TPMUserActionInfo>(&Action()); }
  Ref<TObject> GetOptions(const Text& category, const Text& name);
  Ref<TStrings> GetVariablesList(bool updatableOnly);

  Ref<TPMBaseUserAction> FAction;
};

class TCustomActionExecuteContext : public TCustomActionContext {
public:
  using TCustomActionContext::TCustomActionContext;
  static void Describe(ClassBuilder<TCustomActionExecuteContext>& c);

private:
  bool GetIsStopSignalled() const { return Action().IsStopSignalled(); }
  Ref<TPMCustomActionEventsWrapper> GetEvents() const {
    return Make<TPMCustomActionEventsWrapper>(&Action());
  }
  bool ExecuteScriptEvent(const Text& name);
  void SendLogMessage(std::span<const Variant> arguments) { Action().SendMessageFromScript(arguments); }
  Text ExpandExpression(std::span<const Variant> arguments) {
    return Action().ExpandExpressionFromScript(arguments);
  }
  Variant GetVariable(const Text& name);
};

class TCustomActionValidateContext : public TCustomActionContext {
public:
  static void Describe(ClassBuilder<TCustomActionValidateContext>& c);
  TCustomActionValidateContext(TPMBaseUserAction& action, TPMActionValidationError& errors)
      : TCustomActionContext(action), FErrors(errors) {}
  void AddError(const Text& property, const Text& message);

private:
  void AddOptionsError(const Text& message);
  bool CheckExpression(const Text& property, const Text& value, bool isRequired);

  TPMActionValidationError& FErrors;
};

// Scripts may keep the context, but can do nothing with it afterwards.
template <class Context, class Work, class... Further>
auto WithContext(TPMBaseUserAction& action, const Work& work, Further&... further) {
  const auto context = Make<Context>(action, further...);
  const Finally ended([&] { context->Detach(); });
  return work(*context);
}

}  // namespace Orvane
