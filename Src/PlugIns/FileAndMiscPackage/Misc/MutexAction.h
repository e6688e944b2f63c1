#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/TimeoutAction.h"
#include "Core/Messaging/MessageTarget.h"
#include "Forms/PropertyPage.h"

#include <chrono>

namespace Orvane {
struct TProjectCompletedMessage;
}

namespace Orvane::Files {

enum class TPMMutexMode { mmFileLock, mmGlobalMutex };
inline void Describe(EnumBuilder<TPMMutexMode>& e) { e.Members(u"mmFileLock mmGlobalMutex"); }

// While its children run, no other one with the same lock runs its own: in no process of the machine, and with a lock
// file on no machine that sees it.
class TPMMutexAction : public TPMAction, public IPMTimeoutAction, public IMessageTarget {
public:
  static void Describe(ClassBuilder<TPMMutexAction>& c);
  TPMMutexAction() { SetCanTerminate(true); }
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void ResetBuildStatus() override;

  bool GetCanTimeout() const override { return true; }
  bool GetTimedOut() const override;
  bool GetEnableTimeout() const override { return FEnableTimeout; }
  void SetEnableTimeout(bool value) override { FEnableTimeout = value; }
  uint32_t GetTimeoutLength() const override { return FTimeoutLength; }
  void SetTimeoutLength(uint32_t value) override { FTimeoutLength = value; }

  const TMessageHandlers& GetHandlers() const override;

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  using TLock = std::shared_ptr<void>;  // held as long as this is
  TLock AcquireFile();
  TLock AcquireMutex();
  TLock LockOfOuterAction() const;
  template <class Try> bool WaitUntil(Try done);
  void Release();
  // A run that was interrupted left no one else to do it.
  void ProjectCompleted(const TProjectCompletedMessage& message);

  TPMMutexMode FMode = TPMMutexMode::mmFileLock;
  Text FFileName, FMutexName;
  bool FCreateNewFile = true, FDeleteOnUnlock = false, FCreateNewMutex = true;
  bool FEnableTimeout = false;
  uint32_t FTimeoutLength = 0;

  TLock FLock;
  Text FHeldName;  // of the mutex
  std::chrono::steady_clock::time_point FStart;
};
void MutexPage(PageBuilder& p);

}  // namespace Orvane::Files
