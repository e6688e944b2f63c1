/*
 * Declares small actions that differ in how they break off. Raising an exception works through a
 * failing Execute. Stopping the run and exiting the target instead override GetNextActionSource to
 * name no next action, whatever the state and the action proposed, so this holds for success as
 * well as failure.
 */
#pragma once

#include "Core/BuiltInActions/FlowControlAction.h"

// Actions that end a block, a target or the whole run before its time.
namespace Orvane {

class TPMRaiseExceptionAction : public TPMFlowControlAction {
public:
  static void Describe(ClassBuilder<TPMRaiseExceptionAction>& c);
  bool GetIsErrorFatal() const override { return false; }
  Text GetFormattedDescription() const override {
    return Concat({GetActionName(), u" [", FExceptionMessage, u"]"});
  }
  bool Execute() override;

private:
  static constexpr TextView cDefaultExceptionMessage = u"Exception raised";
  // Starts with the default text, but users can empty it; Execute then falls back on the constant.
  Text FExceptionMessage{cDefaultExceptionMessage};
};

class TPMStopBuildAction : public TPMFlowControlAction {
public:
  static void Describe(ClassBuilder<TPMStopBuildAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atStopAction; }
  bool GetIsErrorFatal() const override { return false; }
  Text GetFormattedDescription() const override {
    return GetActionName() + (FBuildResult ? u" [Success]" : u" [Failure]");
  }
  bool Execute() override;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState, TPMNextAction) override {
    return TPMNextAction::naNone;
  }

private:
  // False until set, so a stop counts as a failure unless success is chosen.
  bool FBuildResult = false;
};

class TPMExitActionListAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMExitActionListAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atExitActionListAction; }
  bool Execute() override;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState, TPMNextAction) override {
    return TPMNextAction::naNone;
  }
};

// For hosts; projects aren't offered it.
class TPMAbortBuildAction : public TPMFlowControlAction {
public:
  // Gives no name for storing, unlike the other actions here, and no Execute of its own.
  static void Describe(ClassBuilder<TPMAbortBuildAction>& c) {
    c.Base<TPMFlowControlAction>().Title(u"Abort Run").HelpPage(0);
  }
};

}  // namespace Orvane
