#pragma once

#include "Core/Scripting/JavaScript/HostTexts.h"
#include "Runtime/ScriptObject.h"

#include <unordered_map>

namespace Orvane {

// An object of the host in a script, or one of its members: `list.Strings` and `WScript.Parent` are values too,
// until an index, a call or a further member follows.
struct HostObject {
  Ref<TObject> Whole;                // nothing for the object of the bare names, which outlives its scripts
  Ref<IScriptObject> Answering;      // for it: itself, or its delegate
  IScriptObject* Members = nullptr;  // nothing when scripts can only hand the object on
  int Member = IScriptObject::UnknownName;

  bool IsMember() const { return Member != IScriptObject::UnknownName; }
  bool IsIndexed() const { return IsMember() && Members->KindOf(Member) == ScriptMember::Indexed; }
  int Find(TextView name) const { return Members ? Members->GetIDOfName(name) : IScriptObject::UnknownName; }
  Variant AsValue() const { return IsMember() ? Members->Invoke(Member, {}) : Variant(Whole); }
};

// What scripts hold of the host. Each object has one wrapper as long as scripts hold it, and is let go with it.
//
// A wrapper is a proxy in front of a target that no script ever sees. The target leads to the object.
class HostObjects {
public:
  explicit HostObjects(IScriptObject& names) : FNames(names) {}

  void Prepare(duk_context* context);  // once, when nothing has run yet
  IScriptObject& Names() const { return FNames; }
  HostTexts& Texts() { return FTexts; }
  void Push(duk_context* context, const Ref<TObject>& object);
  const HostObject* Find(void* wrapper) const;
  // The target of a wrapper, as traps and calls get it.
  const HostObject& AtTarget(void* target) const { return FObjects.at(target); }
  void PushMember(duk_context* context, duk_idx_t target, const HostObject& whole, int member);

  // A bare name is always looked for just before its value is read or written; this saves the second search.
  bool HasMember(void* target, TextView name);
  int FindMember(void* target, TextView name) const;

  void Forget(void* memory);  // which the interpreter has just freed
  void ReleaseForgotten();
  void Reset();

private:
  void PushWrapper(duk_context* context, HostObject object, bool isCallable);

  IScriptObject& FNames;
  void* FHandler = nullptr;
  void* FNamesWrapper = nullptr;
  void* FNamesTarget = nullptr;
  int FFoundName = 0;
  HostTexts FTexts;
  std::unordered_map<void*, HostObject> FObjects;       // by target
  std::unordered_map<void*, void*> FTargets;            // by wrapper
  std::unordered_map<const TObject*, void*> FWrappers;  // by object
  std::vector<HostObject> FForgotten;  // let go when no memory is being freed, as their ends may do anything
};

}  // namespace Orvane
