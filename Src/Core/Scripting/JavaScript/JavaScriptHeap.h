#pragma once

#include "Core/Scripting/Interpreter.h"
#include "Core/Scripting/JavaScript/HostObjects.h"
#include "Core/Scripting/JavaScript/ScriptMemory.h"

#include <mutex>

namespace Orvane {

// The interpreter's heap. It is set up once; Reset copies that first state back, which takes microseconds.
class JavaScriptHeap : public ScriptGuard, public std::enable_shared_from_this<JavaScriptHeap> {
public:
  JavaScriptHeap(IScriptObject& names, const TScriptLimits& limits);
  static JavaScriptHeap& Of(duk_context* context);

  void* Allocate(size_t size);
  ScriptMemory& Memory() { return FMemory; }
  size_t MemoryLimit() const { return FMemoryLimit; }
  HostObjects& Host() { return FHost; }
  int32_t LineOfThrow() const { return FLineOfThrow; }

  // All use of the heap goes through here. Errors of the script come out as exceptions.
  template <class Function> void Run(Function work) {
    std::lock_guard lock(FLock);
    RunProtected(std::ref(work));
  }
  // The same for objects that scripts have handed out. The holder of such an object may be on any thread, and
  // must not wait for a script; and the heap may have been reset since the object was made.
  template <class Function> void RunFor(uint64_t age, Function work) {
    std::unique_lock lock(FLock, std::try_to_lock);
    if (!lock) throw EInvalidPointer(u"The script that the object belongs to is running");
    if (age != FAge) throw EInvalidPointer(u"The script that the object belongs to has ended");
    Run(work);
  }
  void Reset();
  void Close();  // no script runs any more, though the host may still hold objects of theirs

  // Objects that the host holds, by their numbers.
  uint64_t Age() const { return FAge; }
  uint32_t Keep(duk_idx_t index);
  void PushKept(uint32_t number);
  void Release(uint64_t age, uint32_t number);  // from any thread

private:
  using Work = std::function<void(duk_context*)>;
  void RunProtected(const Work& work);
  void SetUp();
  void ForgetReleased();
  static duk_ret_t NoteThrow(duk_context* context);

  const size_t FMemoryLimit;
  ScriptMemory FMemory;
  duk_context* FContext = nullptr;
  HostObjects FHost;
  std::recursive_mutex FLock;  // guards all but the list below
  int FDepth = 0;              // of calls from the host
  int32_t FLineOfThrow = 0;
  uint64_t FAge = 0;  // rises with each reset
  uint32_t FKeptCount = 0;

  std::mutex FReleaseLock;  // guards the list
  std::vector<std::pair<uint64_t, uint32_t>> FReleased;
};

}  // namespace Orvane
