#pragma once

#include "Core/Actions/BlockActions.h"
#include "Core/BuiltInActions/FlowControlAction.h"

namespace Orvane {

// The siblings of an action don't make a block.
class EProjectStructure : public EFailAction { using EFailAction::EFailAction; };

// The base of the actions that make up a Try block: see BlockActions.h.
class TPMExceptionBlockAction : public TPMFlowControlAction {
public:
  static void Describe(ClassBuilder<TPMExceptionBlockAction>& c);
  virtual void CheckProjectStructure() const = 0;  // raises EProjectStructure
  bool Validate(TPMActionValidationError& error) override;
  bool Execute() override {
    CheckProjectStructure();
    return true;
  }

protected:
  using TKinds = TSet<TPMActionType>;
  static bool IsOneOf(const Ref<TPMAction>& action, TKinds kinds) {
    return action && kinds.Contains(action->GetActionType());
  }
  void CheckPrevious(TKinds kinds, const char16_t* complaint) const {
    if (!IsOneOf(GetPrevEnabledSibling(), kinds)) throw EProjectStructure(complaint);
  }
};

class TPMTryAction : public TPMExceptionBlockAction {
public:
  static void Describe(ClassBuilder<TPMTryAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atTryAction; }
  void CheckProjectStructure() const override;
  bool Execute() override;
  void Reset() override { SetRetryCount(0); }
  void GetHiddenProperties(TStrings& properties) const override;
};

class TPMExceptAction : public TPMExceptionBlockAction, public IPMCatchAction {
public:
  static void Describe(ClassBuilder<TPMExceptAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atCatchAction; }
  void CheckProjectStructure() const override;
  bool Execute() override;
  void Reset() override { FException = false; }

  bool GetException() const override { return FException; }
  void SetException(bool value) override { FException = value; }
  void SetErrors(const Text& errorActionDescription, const Text& errors) override;

private:
  void KeepErrors();

  TVariableName FErrorsVariableName, FErrorActionVariableName;
  bool FAppendErrors = false;

  bool FException = false;
  Text FCaughtActionDescription, FCaughtErrors;
};

class TPMFinallyAction : public TPMExceptionBlockAction {
public:
  static void Describe(ClassBuilder<TPMFinallyAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atFinallyAction; }
  void CheckProjectStructure() const override;
};

class TPMEndBlockAction : public TPMExceptionBlockAction, public IPMEndAction {
public:
  static void Describe(ClassBuilder<TPMEndBlockAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atEndAction; }
  void CheckProjectStructure() const override;
  void Reset() override { StoreErrors({}, {}); }

  void StoreErrors(const Text& errorActionDescription, const Text& errors) override;
  Text GetErrors() const override;
  Text GetErrorActionDescription() const override;

private:
  Text FStoredActionDescription, FStoredErrors;
};

}  // namespace Orvane
