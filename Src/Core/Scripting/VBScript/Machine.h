#pragma once

#include "Core/Scripting/VBScript/Names.h"

#include <atomic>

namespace Orvane::VBScript {

struct Program;

// What `Err` shows.
struct LastError {
  int Number = 0;
  Text Source, Description;
};

// What all scripts of one interpreter share while they run.
class Machine : public TObject {
public:
  Machine(IScriptObject& host, size_t memory) : Host(host), Heap(memory) {}

  // Gives every name of the text its meaning, and declares what it declares.
  void Link(Program& program);
  // Asked once a run, and remembered in the name.
  bool IsOfHost(Name& name) {
    if (name.AskedInRun != RunNumber) {
      name.HostID = Host.GetIDOfName(name.Spelling);
      name.AskedInRun = RunNumber;
    }
    return name.HostID != IScriptObject::UnknownName;
  }
  void CheckStack() const;  // raises while there is still enough of it for what can't be stopped half way
  void Reset();

  IScriptObject& Host;
  Memory Heap;  // outlives all values below
  NameMap<Global> Globals;
  LastError Err;
  uint64_t RunNumber = 0;
  uint32_t RandomState = FirstRandomState;
  std::atomic<bool> IsInterrupted = false;

private:
  static constexpr uint32_t FirstRandomState = 0x50000;

  void Declare(Program& program);
  bool LinkToLanguage(Name& name);
  void LinkName(Name& name, Scope& scope, bool isMain, bool isExplicit);
};

// The variables of a procedure while it runs.
class Frame {
public:
  Frame(Machine& script, size_t slots) : Script(script), FOwn(slots), FCells(slots) {
    for (size_t i = 0; i < slots; i++) FCells[i] = &FOwn[i];
  }
  Frame(const Frame&) = delete;

  Value& operator[](int slot) { return *FCells[size_t(slot)]; }
  void Refer(int slot, Value& variable) { FCells[size_t(slot)] = &variable; }

  void CheckInterruption() const {
    if (Script.IsInterrupted.load(std::memory_order_relaxed)) RaiseInterruption();
  }
  // Keeps the error that is being handled for `Err`, or passes it on, with its line.
  void Recover();

  Machine& Script;
  int Line = 0;  // of the statement at work
  bool GoesOnAfterErrors = false;

private:
  [[noreturn]] void RaiseInterruption() const;

  std::vector<Value> FOwn;
  std::vector<Value*> FCells;
};

}  // namespace Orvane::VBScript
