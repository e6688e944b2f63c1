#pragma once

#include "Core/Actions/Action.h"

#include <chrono>

namespace Orvane {

// Ends the wait with this message: from the set-up, or from a test.
class EWaitException : public EFailAction {
  using EFailAction::EFailAction;
};

// The base of actions that wait until something holds, and ask for it now and then. When the time is up, such
// an action fails, or else goes on without its children.
class TBaseWaitAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TBaseWaitAction>& c);
  TBaseWaitAction() { SetCanTerminate(true); }
  bool Execute() override;
  bool GetTimedOut() const override { return FTimedOut; }

protected:
  virtual void InitialiseWaitFunction() {}
  virtual bool TestWaitCondition() = 0;
  virtual void FinalizeWaitFunction() {}  // after each wait that has begun

  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  bool Wait();
  bool AwaitCondition();
  int64_t GetElapsed() const;  // whole seconds
  Text GetElapsedTime() const;
  bool HandleTimeout();
  void RunScript(TextView name, const std::function<void(TScriptCall& call)>& readBack = {});

  uint32_t FPollInterval = 2, FTimeout = 90;  // in seconds
  bool FEnableTimeout = false, FFailIfTimedOut = true;

  std::chrono::steady_clock::time_point FStart;
  std::atomic<bool> FTimedOut = false;
};

}  // namespace Orvane
