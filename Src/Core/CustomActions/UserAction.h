#pragma once

#include <functional>

#include "Core/Actions/ActionEditing.h"
#include "Core/Actions/BlockActions.h"
#include "Core/Actions/MultiExecAction.h"
#include "Core/CustomActions/ActionDef.h"
#include "Core/CustomActions/UserActionLoop.h"
#include "Core/Serialization/CustomProperties.h"
#include "Core/Serialization/SerializationRegistry.h"

namespace Orvane {

class TCustomActionContext;
class TCustomActionValidateContext;

// The base of actions whose type is defined by a package of users. What the definition says of it, the action
// takes from there; the values of the properties that the definition declares are in a store.
//
// Without its definition the action can't run, but keeps all values until there is one again.
class TPMBaseUserAction : public TPMMultiExecAction,
                          public IDecisionAction,
                          public IPMIteratorAction,
                          public IPlaceholder,
                          public ICustomPropertyObject {
public:
  static void Describe(ClassBuilder<TPMBaseUserAction>& c);

  const Ref<const TPMUserActionDef>& GetActionDef() const { return FDefinition; }  // null: it is missing
  const Ref<TPropertyStore>& GetPropertyStore() const { return FProperties; }
  TPMUserActionBaseType GetBaseActionType() const;
  void SetActionTypeID(const Text& value) override;
  void ReloadFromActionDef() override;
  void Updated();  // an editor has changed properties

  TPMActionType GetActionType() const override;
  Text GetActionName() const override;
  Text GetFormattedDescription() const override;
  Text GetCopyRight() const override { return FDefinition ? FDefinition->Copyright : Text(); }
  bool GetCanTimeout() const override { return RunsProgram(); }
  bool CanImpersonateUser() const override { return RunsProgram(); }
  bool TestResult() const override { return FDecision; }
  bool IsLoopAction() const override { return GetBaseActionType() == TPMUserActionBaseType::IteratorAction; }
  void ExitLoop() override { FLoop.ExitLoop(); }
  void Reset() override { FLoop.Reset(); }
  Text GetStatusText() const override;

  bool Execute() override;
  bool Validate(TPMActionValidationError& error) override;
  void StartAction(const Ref<IPMActionContext>& context) override;

  void GetHiddenProperties(TStrings& properties) const override;
  void Loaded() override;
  bool IsOfMissingType() const override { return !FDefinition && !GetActionTypeID().empty(); }
  Text GetSerializeAs() const override { return FStoredName.empty() ? GetClass().Name() : FStoredName; }
  void SetSerializeAs(const Text& value) override;
  bool HasProperty(const Text& name) const override;
  void UpdateProperty(const Text& name, const Text& value) override;
  void WriteProperties(ICustomPropertyWriter& writer) const override;

protected:
  // What the kinds of implementations do. What goes wrong is raised, and told here.
  virtual bool DoCustomExecute(TCustomActionContext& context) = 0;
  virtual bool DoCustomValidate(TCustomActionValidateContext& context) = 0;
  virtual void DoCustomLoaded(TCustomActionContext& context) = 0;
  virtual void DoCustomPropertiesChanged(TCustomActionContext& context) = 0;

  bool RunsProgram() const { return GetBaseActionType() == TPMUserActionBaseType::ExecuteProgramAction; }
  void SetDecision(bool value) { FDecision = value; }
  bool ExecuteLoop(IUserActionItems& items);
  // At design time nobody waits for the work, and there is no log: errors go to the host.
  void DoAtDesignTime(TextView event, const std::function<void(TCustomActionContext& context)>& work);

  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;
  void AddActionScripts() override;
  void InitialiseScriptParams(TBuildScript& script) const override;

private:
  struct TStoredValue {
    Text Name;
    TCustomPropType Type;
    Text Value;  // as files hold it
    bool MustStore;
  };
  std::vector<TStoredValue> GetStoredValues() const;
  void SetDefinition(Ref<const TPMUserActionDef> value);
  void AddEventScripts();
  void ShowLoop();

  Ref<const TPMUserActionDef> FDefinition;
  Ref<TPropertyStore> FProperties = Make<TPropertyStore>();
  std::vector<TStoredValue> FKeptValues;  // while the definition is missing
  Text FStoredName, FCustomActionName;    // as the definition had them when there was one
  std::atomic<bool> FDecision = false;
  TUserActionLoop FLoop{*this};
};

}  // namespace Orvane
