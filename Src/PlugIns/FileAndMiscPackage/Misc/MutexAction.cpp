#include "PlugIns/FileAndMiscPackage/Misc/MutexAction.h"

#include "Core/Actions/Complaints.h"
#include "PlugIns/FileAndMiscPackage/Misc/Locks.h"
#include "Runtime/Numbers.h"

#include <cerrno>
#include <map>
#include <mutex>

namespace Orvane::Files {

void TPMMutexAction::Describe(ClassBuilder<TPMMutexAction>& c) {
  using T = TPMMutexAction;
  c.Base<TPMAction>().Title(u"Mutex/Lock File Action").Keywords(u"critical section");
  c.HelpPage(1565, u"Plugins\\Mutex.html");
  c.Published(u"Mode", &T::FMode).Default();
  c.Published(u"FileName", &T::FFileName);
  c.Published(u"CreateNewFile", &T::FCreateNewFile).Default();
  c.Published(u"DeleteOnUnlock", &T::FDeleteOnUnlock).Default();
  c.Published(u"MutexName", &T::FMutexName);
  c.Published(u"CreateNewMutex", &T::FCreateNewMutex).Default();
  c.Published(u"EnableTimeout", &T::FEnableTimeout).Default();
  c.Published(u"TimeoutLength", &T::FTimeoutLength).Default();
  c.Help({u"Mode=A lock file also counts for other machines that see it",
          u"EnableTimeout=Fail if the lock isn't free in time",
          u"TimeoutLength=In how many minutes"});
  c.Needs({u"TimeoutLength=EnableTimeout"});
}

Text TPMMutexAction::GetFormattedDescription() const {
  const bool isFile = FMode == TPMMutexMode::mmFileLock;
  const Text& name = isFile ? FFileName : FMutexName;
  if (name.empty()) return TPMAction::GetFormattedDescription();
  return Concat({isFile ? u"Lock File [ " : u"Acquire Mutex [ ", name, u" ]"});
}

// ---- Taking the lock ----

bool TPMMutexAction::Execute() {
  FStart = std::chrono::steady_clock::now();
  LogInfo(u"Mutex action running...");
  if (FLock) Fail(u"An internal error has occurred. This action is already holding the mutex value.");
  FLock = FMode == TPMMutexMode::mmFileLock ? AcquireFile() : AcquireMutex();
  if (!GetFirstExcutableChildAction()) FLock = nullptr;
  return true;
}

namespace {

// The actions of this process that have locks, by the names of the locks: an action that waits names the owner.
class TLockOwners {
public:
  void Add(const Text& lock, const Text& action) {
    std::lock_guard guard(FLock);
    FActions[lock] = action;
  }
  void Remove(const Text& lock) {
    std::lock_guard guard(FLock);
    FActions.erase(lock);
  }
  std::optional<Text> Find(const Text& lock) {
    std::lock_guard guard(FLock);
    const auto found = FActions.find(lock);
    return found == FActions.end() ? std::nullopt : std::optional(found->second);
  }

private:
  std::mutex FLock;  // guards the actions
  std::map<Text, Text> FActions;
};

TLockOwners& LockOwners() {
  static auto& owners = *new TLockOwners;  // outlives every action
  return owners;
}

struct TOwnedLock {
  TOwnedLock(const Text& name, const Text& action, std::shared_ptr<void> lock)
      : Name(name), Lock(std::move(lock)) {
    LockOwners().Add(Name, action);
  }
  TOwnedLock(const TOwnedLock&) = delete;
  ~TOwnedLock() { LockOwners().Remove(Name); }  // before others can have the lock

  const Text Name;
  const std::shared_ptr<void> Lock;
};

}  // namespace

TPMMutexAction::TLock TPMMutexAction::Own(const Text& name, TLock lock) {
  return std::make_shared<TOwnedLock>(name, GetDescription(), std::move(lock));
}

// Repeats `done` until it succeeds; false when the action is stopped or its time is up before.
template <class Try>
bool TPMMutexAction::WaitUntil(const TExpanded& lock, Try done, const TGlobalMutex* mutex) {
  constexpr int64_t pause = 50;  // other processes don't tell when they are done
  constexpr int64_t patience = 2000;
  for (int64_t waited = 0; !done(); waited += pause) {
    if (waited == patience) TellOfOwner(lock, mutex);
    if (GetTimedOut() || !Sleep(pause)) return false;
  }
  return true;
}

// The wait never ends when an action around this one has the lock, so people must learn who has it.
void TPMMutexAction::TellOfOwner(const TExpanded& lock, const TGlobalMutex* mutex) {
  const auto action = LockOwners().Find(lock.Value);
  const auto process = mutex ? mutex->GetOwnerProcess() : std::nullopt;
  const Text owner = action    ? Concat({u"the action \"", *action, u"\" of this process"})
                     : process ? u"process " + IntToText(*process)
                               : Text(u"another process");
  LogWarning(u"Still waiting for ", lock, u": ", owner, u" has it");
}

bool TPMMutexAction::GetTimedOut() const {
  return FEnableTimeout && std::chrono::steady_clock::now() - FStart > std::chrono::minutes(FTimeoutLength);
}

TPMMutexAction::TLock TPMMutexAction::AcquireFile() {
  const TExpanded path = ExpandRequired(u"File Path", FFileName);
  RefuseLineBreaks(u"File Path", FFileName, path);  // others would wait for another file
  LogInfo(u"Using file : ", path);
  TLock lock;
  const auto tryToLock = [&] {
    lock = TLockFile::TryLock(path.Value, {.Creates = FCreateNewFile, .DeletesAtEnd = FDeleteOnUnlock});
    return bool(lock);
  };
  try {
    if (!WaitUntil(path, tryToLock)) Fail(u"Action Timed out.");
  } catch (const EOSError& error) {
    if (error.Code() == ENOENT && !FCreateNewFile) Fail(u"File not found and \"Create New File\" not enabled.");
    throw;
  }
  return Own(path.Value, lock);
}

// The mutexes that this thread has. An action around this one, or one that has called its target, may have the
// same: to wait for that would be to wait for ever.
static thread_local std::map<Text, std::weak_ptr<void>> MutexesOfThread;

TPMMutexAction::TLock TPMMutexAction::AcquireMutex() {
  const TExpanded name = ExpandRequired(u"Mutex Name", FMutexName).Changed([](const Text& text) {
    return u"Global\\" + text;
  });
  LogInfo(u"Accessing mutex ", name);
  std::erase_if(MutexesOfThread, [](auto& entry) { return entry.second.expired(); });
  if (auto outer = MutexesOfThread.find(name.Value); outer != MutexesOfThread.end()) return outer->second.lock();

  const auto mutex = std::make_shared<TGlobalMutex>(name.Value);
  const bool isNew = mutex->TryAcquire();  // it exists for as long as somebody has it
  if (isNew && !FCreateNewMutex) Fail(u"Mutex object not found. Create new mutex option is disabled.");
  LogInfo(u"Acquiring mutex lock...");
  if (!isNew && !WaitUntil(name, [&] { return mutex->TryAcquire(); }, mutex.get())) {
    if (GetTimedOut()) Fail(u"Timed out after ", UIntToText(FTimeoutLength), u" minutes.");
    LogError(u"Stopped.");
    Fail(u"Action Timed out.");
  }
  LogInfo(u"Mutex acquired...", mutex->WasAbandoned() ? u"was abandoned by previous owner." : u"");
  const TLock lock = Own(name.Value, mutex);
  MutexesOfThread[name.Value] = lock;
  return lock;
}

// ---- The page ----

void MutexPage(PageBuilder& p) {
  p.Name(u"Lock/Mutex");
  p.Section(u"Lock file and global mutex object");
  const TControl& locksFile = p.Radio(u"Mode", u"mmFileLock", u"Lock a file against access:");
  TControl& file = p.FileEdit(u"FileName", u"Select Lock File", u"All Files (*.*)|*.*");
  file.Caption = u"File path:";
  p.EnabledWhile(file, locksFile);
  p.EnabledWhile(p.Check(u"CreateNewFile", u"Create file if it does not exist"), locksFile);
  p.EnabledWhile(p.Check(u"DeleteOnUnlock", u"Delete the file when releasing the lock"), locksFile);
  const TControl& takesMutex = p.Radio(u"Mode", u"mmGlobalMutex", u"Acquire a global mutex:");
  p.EnabledWhile(p.Edit(u"MutexName", u"Mutex name:"), takesMutex);
  p.EnabledWhile(p.Check(u"CreateNewMutex", u"Create mutex if it does not exist"), takesMutex);
}

}  // namespace Orvane::Files
