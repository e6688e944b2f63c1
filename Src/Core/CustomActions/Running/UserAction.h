#pragma once

#include "Core/Actions/BlockActions.h"
#include "Core/CustomActions/Definitions/ActionDef.h"
#include "Core/CustomActions/Running/CodedAction.h"
#include "Core/CustomActions/Running/UserActionLoop.h"
#include "Core/Serialization/SerializationRegistry.h"

namespace Orvane {

// The base of actions whose type is defined by a package of users. The action takes its name, properties and
// scripts from the definition.
//
// Without its definition the action can't run, but keeps all values until there is one again.
class TPMBaseUserAction : public TPMCodedAction,
                          public IDecisionAction,
                          public IPMIteratorAction,
                          public IPlaceholder {
public:
  static void Describe(ClassBuilder<TPMBaseUserAction>& c);

  const Ref<const TPMUserActionDef>& GetActionDef() const { return FDefinition; }  // null: it is missing
  TPMUserActionBaseType GetBaseActionType() const;
  void SetActionTypeID(const Text& value) override;
  void ReloadFromActionDef() override;

  TPMActionType GetActionType() const override;
  Text GetActionName() const override;
  Text GetCopyRight() const override { return FDefinition ? FDefinition->Copyright : Text(); }
  int32_t GetHelpTopicID() const override { return FDefinition ? FDefinition->HelpTopicID : -1; }
  Text GetQuickHelpFilename() const override { return FDefinition ? FDefinition->QuickHelpFilename : Text(); }
  bool GetCanTimeout() const override { return RunsProgram(); }
  bool CanImpersonateUser() const override { return RunsProgram(); }
  bool TestResult() const override { return FDecision; }
  bool IsLoopAction() const override { return GetBaseActionType() == TPMUserActionBaseType::IteratorAction; }
  void ExitLoop() override { FLoop.ExitLoop(); }
  void Reset() override { FLoop.Reset(); }
  Text GetStatusText() const override;
  ClassInfo::TEvents GetEvents() const override;

  bool Execute() override;
  bool Validate(TPMActionValidationError& error) override;
  void StartAction(const Ref<IPMActionContext>& context) override;
  void Updated() override;

  void GetHiddenProperties(TStrings& properties) const override;
  bool IsOfMissingType() const override { return !FDefinition; }
  Text GetSerializeAs() const override { return FStoredName.empty() ? GetClass().Name() : FStoredName; }
  void SetSerializeAs(TextView name) override;
  bool HasProperty(const Text& name) const override;
  bool UpdateProperty(const Text& name, const Text& value) override;

protected:
  Text GetDescriptionFormat() const override { return FDefinition ? FDefinition->DescriptionFormat : Text(); }
  bool ExecuteCode(TCustomActionExecuteContext& context) override;
  bool ValidateCode(TCustomActionValidateContext& context) override;
  std::vector<TStoredValue> GetStoredValues() const override;

  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  void FindDefinition();
  void SetDefinition(Ref<const TPMUserActionDef> value);
  void ShowLoop();
  void TellMissingProperties();

  bool RunsProgram() const { return GetBaseActionType() == TPMUserActionBaseType::ExecuteProgramAction; }
  // How a program is run; see UserActionProgram.cpp.
  struct TProgram;
  bool RunProgram(ICustomExecuteAction& code, TCustomActionExecuteContext& context);
  TProgram FindProgram(ICustomExecuteAction& code, TCustomActionExecuteContext& context);
  Ref<TPMProcess> PrepareProcess(const TProgram& program);
  bool Run(TPMProcess& process, bool isLiveCapture, ICustomExecuteAction& code,
           TCustomActionExecuteContext& context);
  int32_t RunToItsEnd(TPMProcess& process, bool isLiveCapture, ICustomExecuteAction& code,
                      TCustomActionExecuteContext& context);

  Ref<const TPMUserActionDef> FDefinition;
  std::vector<TStoredValue> FKeptValues;  // while the definition is missing
  Text FStoredName, FCustomActionName;    // as the definition had them when there was one
  bool FIsInvalid = false;                // there was one, while the project was open
  std::atomic<bool> FDecision = false;
  TUserActionLoop FLoop{*this};
};

}  // namespace Orvane
