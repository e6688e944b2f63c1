#include "Core/Scripting/VBScript/Machine.h"

#include "Core/Scripting/Interpreter.h"
#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Core/Scripting/VBScript/Class.h"

#include <algorithm>
#include <pthread.h>

namespace Orvane::VBScript {
namespace {

// How deep the stack of this thread may become. The rest is for what the deepest procedure does: the longest
// expression, and the host's functions.
const char* FindStackLimit() {
  constexpr size_t reserve = 1u << 20;
  pthread_attr_t attributes;
  void* end = nullptr;
  size_t size = 0;
  if (pthread_getattr_np(pthread_self(), &attributes) != 0) throw Failure(Error::OutOfStack);
  pthread_attr_getstack(&attributes, &end, &size);
  pthread_attr_destroy(&attributes);
  return static_cast<const char*>(end) + std::min(reserve, size / 2);
}

}  // namespace

void Machine::CheckStack() const {
  constexpr int mostCalls = 5000;
  thread_local const char* const limit = FindStackLimit();
  const bool isLow = static_cast<const char*>(__builtin_frame_address(0)) < limit;
  if (isLow || CallDepth > mostCalls) throw Failure(Error::OutOfStack);
}

void Machine::TerminateObjects() {
  std::vector<Ref<Instance>> left(Instances.begin(), Instances.end());
  std::ranges::sort(left, {}, [](auto& instance) { return instance->GetNumber(); });
  for (auto& instance : left)
    if (!IsInterrupted) instance->Terminate();
}

void Machine::Reset() {
  // An object may hold others, which end with it.
  for (Instance* instance : Instances) instance->DontTerminate();
  while (!Instances.empty()) {
    Instance* instance = *Instances.begin();
    Instances.erase(Instances.begin());
    instance->EndWithScript();
  }
  Classes.clear();
  Globals.clear();
  Err = {};
  FailureOfEnd = nullptr;
  RandomState = FirstRandomState;
  IsInterrupted = false;
}

void Machine::Declare(Program& program) {
  DeclarationCount++;
  for (Name& name : program.Names.Names) {
    if (!name.IsDeclared) continue;
    Global& global = Globals[name.Spelling];
    global = {.Content = name.Constant, .IsConstant = name.Is == Name::Meaning::Constant, .IsDeclared = true};
  }
  for (auto& definition : program.Classes) Classes[definition->Name] = definition;
  for (auto& procedure : program.Procedures) Globals[procedure->Name] = {.Code = procedure, .IsDeclared = true};
}

bool Machine::LinkToLanguage(Name& name) {
  if (auto constant = FindConstant(Heap, name.Spelling)) {
    name.Constant = *constant;
    name.Is = Name::Meaning::Constant;
  } else {
    name.Function = FindBuiltIn(name.Spelling);
    if (name.Function) name.Is = Name::Meaning::BuiltIn;
  }
  return name.Is != Name::Meaning::Open;
}

bool Machine::LinkToDeclaration(Name& name) {
  name.LinkedAt = DeclarationCount;
  auto known = Globals.find(name.Spelling);
  if (known == Globals.end() || !known->second.IsDeclared) return false;
  name.Is = Name::Meaning::Shared;
  name.Shared = &known->second;
  return true;
}

// Names outside of procedures that nobody declares are variables of all of them.
void Machine::LinkName(Name& name, Scope& scope, bool isMain, bool isExplicit) {
  name.LinkedAt = DeclarationCount;
  if (name.Is != Name::Meaning::Open) return;
  auto known = Globals.find(name.Spelling);
  if (known == Globals.end()) {
    if (LinkToLanguage(name) || (isExplicit && !name.IsSized)) return;
    if (!isMain) {
      name.Slot = scope.SlotCount++;
      return;
    }
    known = Globals.try_emplace(name.Spelling).first;
  }
  name.Is = Name::Meaning::Shared;
  name.Shared = &known->second;
}

Value Machine::Run(Program& program, Frame* around) {
  CheckStack();
  Link(program, around);
  Frame frame(*this, program.Names);
  for (const Name& name : program.Names.Names)
    if (name.SlotAround >= 0) frame.Refer(name.Slot, (*around)[name.SlotAround]);
  program.Arrays.Execute(frame);
  program.Body.Execute(frame);
  if (!program.Result) return {};
  frame.Line = program.ResultLine;
  try {
    return program.Result->Evaluate(frame);
  } catch (...) {
    frame.Recover();
    return {};
  }
}

void Machine::LinkProcedure(Procedure& procedure, const ClassDefinition* definition, bool isExplicit) {
  for (Name& name : procedure.Names.Names) {
    const int member = definition && name.Is == Name::Meaning::Open ? definition->Find(name.Spelling) : -1;
    if (member >= 0) {
      name.Is = Name::Meaning::Member;
      name.Slot = member;
    }
    LinkName(name, procedure.Names, false, isExplicit);
  }
}

void Machine::LinkToProcedure(Name& name, Scope& scope, const Frame& around) {
  Name* known = around.Names.Find(name.Spelling);
  if (known && known->Is == Name::Meaning::Constant) {
    name.Is = Name::Meaning::Constant;
    name.Constant = known->Constant;
    return;
  }
  if (!known || known->Slot < 0 || (known->Is == Name::Meaning::Open && IsOfHost(*known))) return;
  name.SlotAround = known->Slot;
  scope.MakeLocal(name);
}

void Machine::Link(Program& program, const Frame* around) {
  Declare(program);
  for (Name& name : program.Names.Names)
    if (around && name.Is == Name::Meaning::Open && !name.IsDeclared)
      LinkToProcedure(name, program.Names, *around);
  for (Name& name : program.Names.Names) LinkName(name, program.Names, true, program.IsExplicit);
  for (auto& procedure : program.Procedures) LinkProcedure(*procedure, nullptr, program.IsExplicit);
  for (auto& definition : program.Classes)
    for (auto& procedure : definition->Procedures) LinkProcedure(*procedure, definition.get(), program.IsExplicit);
}

void Frame::RaiseInterruption() const { throw EScriptInterrupted(Line); }

void Frame::Recover() {
  Failure failure = Failure::Current();
  if (failure.Line == 0) failure.Line = Line;
  if (!GoesOnAfterErrors) throw failure;
  Script.Err = {failure.Number, failure.Source, failure.Description};
}

}  // namespace Orvane::VBScript
