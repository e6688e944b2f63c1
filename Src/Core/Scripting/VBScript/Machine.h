#pragma once

#include "Core/Scripting/VBScript/Names.h"

#include <atomic>
#include <unordered_set>

namespace Orvane::VBScript {

struct ClassDefinition;
struct Program;
class Frame;
class Instance;

// What `Err` shows.
struct LastError {
  int Number = 0;
  Text Source, Description;
};

// What all scripts of one interpreter share while they run.
class Machine : public TObject {
public:
  Machine(IScriptObject& host, size_t memory) : Host(host), Heap(memory) {}
  ~Machine() override { Reset(); }

  // Runs what stands outside of procedures, and gives the value of an expression. A text that a script hands to
  // Execute sees the variables of the procedure around it.
  Value Run(Program& program, Frame* around = nullptr);
  // Asked once a run, and remembered in the name.
  bool IsOfHost(Name& name) {
    if (name.AskedInRun != RunNumber) {
      name.HostID = Host.GetIDOfName(name.Spelling);
      name.AskedInRun = RunNumber;
    }
    return name.HostID != IScriptObject::UnknownName;
  }
  // Whether a text that the script has executed meanwhile declares an open name. It is then linked to that.
  bool IsDeclaredMeanwhile(Name& name) {
    return name.LinkedAt != DeclarationCount && LinkToDeclaration(name);
  }
  void CheckStack() const;  // raises while there is still enough of it for what can't be stopped half way
  void TerminateObjects();  // those that the script leaves behind
  void Reset();

  IScriptObject& Host;
  Memory Heap;  // outlives all values below
  NameMap<Global> Globals;
  NameMap<std::shared_ptr<const ClassDefinition>> Classes;
  std::unordered_set<Instance*> Instances;  // all that there are, so that none is left behind in a circle
  LastError Err;
  std::exception_ptr FailureOfEnd;  // the first error of an object that was terminated
  uint64_t RunNumber = 0, InstanceCount = 0;
  uint32_t DeclarationCount = 0;  // of texts
  int CallDepth = 0;
  uint32_t RandomState = FirstRandomState;
  std::atomic<bool> IsInterrupted = false;

private:
  static constexpr uint32_t FirstRandomState = 0x50000;

  // Gives every name of the text its meaning.
  void Link(Program& program, const Frame* around);
  void Declare(Program& program);
  void LinkToProcedure(Name& name, Scope& scope, const Frame& around);
  bool LinkToLanguage(Name& name);
  bool LinkToDeclaration(Name& name);
  void LinkProcedure(Procedure& procedure, const ClassDefinition* definition, bool isExplicit);
  void LinkName(Name& name, Scope& scope, bool isMain, bool isExplicit);
};

// The variables of a procedure while it runs.
class Frame {
public:
  Frame(Machine& script, const Scope& names)
      : Script(script), Names(names), FOwn(size_t(names.SlotCount)), FCells(FOwn.size()) {
    for (size_t i = 0; i < FOwn.size(); i++) FCells[i] = &FOwn[i];
    Script.CallDepth++;
  }
  Frame(const Frame&) = delete;
  ~Frame() {
    if (Self) EndSelf();
    Script.CallDepth--;
  }

  Value& operator[](int slot) { return *FCells[size_t(slot)]; }
  void Refer(int slot, Value& variable) { FCells[size_t(slot)] = &variable; }

  void CheckInterruption() const {
    if (Script.IsInterrupted.load(std::memory_order_relaxed)) RaiseInterruption();
  }
  // Keeps the error that is being handled for `Err`, or passes it on, with its line.
  void Recover();

  Machine& Script;
  const Scope& Names;
  Ref<Instance> Self;  // whose method it is
  int Line = 0;        // of the statement at work
  bool GoesOnAfterErrors = false;

private:
  [[noreturn]] void RaiseInterruption() const;
  void EndSelf();

  std::vector<Value> FOwn;
  std::vector<Value*> FCells;
};

}  // namespace Orvane::VBScript
