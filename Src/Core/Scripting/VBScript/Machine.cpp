#include "Core/Scripting/VBScript/Machine.h"

#include "Core/Scripting/Interpreter.h"
#include "Core/Scripting/VBScript/BuiltIns.h"
#include "Core/Scripting/VBScript/Procedure.h"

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
  thread_local const char* const limit = FindStackLimit();
  if (static_cast<const char*>(__builtin_frame_address(0)) < limit) throw Failure(Error::OutOfStack);
}

void Machine::Reset() {
  Globals.clear();
  Err = {};
  RandomState = FirstRandomState;
  IsInterrupted = false;
}

void Machine::Declare(Program& program) {
  for (Name& name : program.Names.Names) {
    if (!name.IsDeclared) continue;
    Global& global = Globals[name.Spelling];
    global = {.Content = name.Constant, .IsConstant = name.Is == Name::Meaning::Constant, .IsDeclared = true};
  }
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

// Names outside of procedures that nobody declares are variables of all of them.
void Machine::LinkName(Name& name, Scope& scope, bool isMain, bool isExplicit) {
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

void Machine::Link(Program& program) {
  Declare(program);
  for (Name& name : program.Names.Names) LinkName(name, program.Names, true, program.IsExplicit);
  for (auto& procedure : program.Procedures)
    for (Name& name : procedure->Names.Names) LinkName(name, procedure->Names, false, program.IsExplicit);
}

void Frame::RaiseInterruption() const { throw EScriptInterrupted(Line); }

void Frame::Recover() {
  Failure failure = Failure::Current();
  if (failure.Line == 0) failure.Line = Line;
  if (!GoesOnAfterErrors) throw failure;
  Script.Err = {failure.Number, failure.Source, failure.Description};
}

}  // namespace Orvane::VBScript
