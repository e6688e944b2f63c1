#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/TimeoutAction.h"
#include "Core/Process/Process.h"

namespace Orvane {

// The base of actions that run programs, one or several. It has the settings that hold for each of them.
class TPMMultiExecAction : public TPMAction, public IPMTimeoutAction {
public:
  static void Describe(ClassBuilder<TPMMultiExecAction>& c);
  void TellMistakes(const TTellMistake& tell) const override;

  bool GetCanTimeout() const override { return true; }
  bool GetEnableTimeout() const override { return FEnableTimeout; }
  void SetEnableTimeout(bool value) override { FEnableTimeout = value; }
  uint32_t GetTimeoutLength() const override { return FTimeoutLength; }  // for all programs together
  void SetTimeoutLength(uint32_t value) override { FTimeoutLength = value; }
  bool GetTerminateOnTimeout() const { return FTerminateOnTimeout; }
  void SetTerminateOnTimeout(bool value) { FTerminateOnTimeout = value; }
  bool GetTimedOut() const override { return FTimedOut; }

  TPMExecuteThreadPriority GetProcessPriority() const { return FProcessPriority; }
  void SetProcessPriority(TPMExecuteThreadPriority value) { FProcessPriority = value; }
  uint32_t GetProcessorAffinity() const { return FProcessorAffinity; }
  // Only processors that this machine has, except in a project that comes from another one.
  void SetProcessorAffinity(uint32_t value);

  bool CanImpersonateUser() const override { return true; }
  bool GetImpersonateUser() const { return FImpersonateUser; }
  void SetImpersonateUser(bool value) { FImpersonateUser = value; }
  const Text& GetImpersonateUserName() const { return FImpersonateUserName; }
  void SetImpersonateUserName(const Text& value) { FImpersonateUserName = value; }
  void SetImpersonateUserPassword(const Text& value) { FImpersonateToken = value; }

  bool Execute() override;  // comes first in those of derived classes

protected:
  // A process with all these settings, and with what is left of the time.
  Ref<TPMProcess> NewActionProcess();
  // Whether the program has ended by itself and in time; else the message says what happened.
  bool CheckProcessCleanExit(const TPMProcess& process, Text& message);
  bool CheckProcessCleanExit(const TPMProcess& process);  // logs it

private:
  bool FEnableTimeout = false, FTerminateOnTimeout = false;
  uint32_t FTimeoutLength = 2;
  TPMExecuteThreadPriority FProcessPriority = TPMExecuteThreadPriority::tpNormal;
  uint32_t FProcessorAffinity = 0;
  bool FImpersonateUser = false, FImpersonateUseNetCredOnly = false, FExpandImpersonationToken = false;
  Text FImpersonateUserName, FImpersonateToken;
  bool FUseErrorDialogMonitor = false;

  uint32_t FStartTick = 0;
  std::atomic<bool> FTimedOut = false;
};

}  // namespace Orvane
