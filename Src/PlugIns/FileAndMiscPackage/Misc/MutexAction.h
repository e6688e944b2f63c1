#pragma once

#include "Core/Actions/Action.h"
#include "Core/Actions/TimeoutAction.h"
#include "Forms/PropertyPage.h"

#include <chrono>

namespace Orvane::Files {

class TGlobalMutex;

enum class TPMMutexMode { mmFileLock, mmGlobalMutex };
inline void Describe(EnumBuilder<TPMMutexMode>& e) { e.Members(u"mmFileLock mmGlobalMutex"); }

// While its children run, no other action with the same lock runs its children: in no process of the machine,
// and with a lock file on no machine that sees the file.
class TPMMutexAction : public TPMAction, public IPMTimeoutAction {
public:
  static void Describe(ClassBuilder<TPMMutexAction>& c);
  TPMMutexAction() { SetCanTerminate(true); }
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void ChildrenDone() override { FLock = nullptr; }
  void Reset() override { FLock = nullptr; }

  bool GetCanTimeout() const override { return true; }
  bool GetTimedOut() const override;
  bool GetEnableTimeout() const override { return FEnableTimeout; }
  void SetEnableTimeout(bool value) override { FEnableTimeout = value; }
  uint32_t GetTimeoutLength() const override { return FTimeoutLength; }
  void SetTimeoutLength(uint32_t value) override { FTimeoutLength = value; }

private:
  using TLock = std::shared_ptr<void>;  // held as long as this is
  TLock AcquireFile();
  TLock AcquireMutex();
  template <class Try> bool WaitUntil(const TExpanded& lock, Try done, const TGlobalMutex* mutex = nullptr);
  void TellOfOwner(const TExpanded& lock, const TGlobalMutex* mutex);
  TLock Own(const Text& name, TLock lock);

  TPMMutexMode FMode = TPMMutexMode::mmFileLock;
  Text FFileName, FMutexName;
  bool FCreateNewFile = true, FDeleteOnUnlock = false, FCreateNewMutex = true;
  bool FEnableTimeout = false;
  uint32_t FTimeoutLength = 0;

  TLock FLock;
  std::chrono::steady_clock::time_point FStart;
};
void MutexPage(PageBuilder& p);

}  // namespace Orvane::Files
