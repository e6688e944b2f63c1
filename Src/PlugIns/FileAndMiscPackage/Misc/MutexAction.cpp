#include "PlugIns/FileAndMiscPackage/Misc/MutexAction.h"

#include "PlugIns/FileAndMiscPackage/Misc/Locks.h"
#include "Runtime/Numbers.h"

#include <cerrno>
#include <map>
#include <unistd.h>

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

static Text NameOfOwner(pid_t owner) {
  if (owner == 0) return u"another process";
  return owner == getpid() ? Text(u"this run itself, in another branch or around the branches,")
                           : u"process " + IntToText(owner);
}

// Repeats `done` until it succeeds; false when the action is stopped or its time is up before. A long wait is
// told: it lasts for ever when a lock is taken around branches, and again in one of them.
template <class Try, class FindOwner>
bool TPMMutexAction::WaitUntil(Try done, const TExpanded& lock, FindOwner findOwner) {
  constexpr int64_t pause = 50;  // other processes don't tell when they are done
  constexpr int64_t waitsUntilTold = 3000 / pause;
  for (int64_t waits = 0; !done(); waits++) {
    if (waits == waitsUntilTold)
      LogWarning(u"Still waiting for ", lock, u": ", NameOfOwner(findOwner()), u" has it");
    if (GetTimedOut() || !Sleep(pause)) return false;
  }
  return true;
}

bool TPMMutexAction::GetTimedOut() const {
  return FEnableTimeout && std::chrono::steady_clock::now() - FStart > std::chrono::minutes(FTimeoutLength);
}

TPMMutexAction::TLock TPMMutexAction::AcquireFile() {
  const TExpanded path = ExpandRequired(u"File Path", FFileName);
  LogInfo(u"Using file : ", path);
  TLock lock;
  const auto tryToLock = [&] {
    lock = TLockFile::TryLock(path.Value, {.Creates = FCreateNewFile, .DeletesAtEnd = FDeleteOnUnlock});
    return bool(lock);
  };
  try {
    if (!WaitUntil(tryToLock, path, [&] { return TLockFile::FindOwner(path.Value); })) Fail(u"Action Timed out.");
  } catch (const EOSError& error) {
    if (error.Code() == ENOENT && !FCreateNewFile) Fail(u"File not found and \"Create New File\" not enabled.");
    throw;
  }
  return lock;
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
  const auto tryToAcquire = [&] { return mutex->TryAcquire(); };
  if (!isNew && !WaitUntil(tryToAcquire, name, [&] { return mutex->FindOwner(); })) {
    if (GetTimedOut()) Fail(u"Timed out after ", UIntToText(FTimeoutLength), u" minutes.");
    LogError(u"Stopped.");
    Fail(u"Action Timed out.");
  }
  LogInfo(u"Mutex acquired...", mutex->WasAbandoned() ? u"was abandoned by previous owner." : u"");
  MutexesOfThread[name.Value] = mutex;
  return mutex;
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
