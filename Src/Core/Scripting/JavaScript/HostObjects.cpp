#include "Core/Scripting/JavaScript/HostObjects.h"

#include "Core/Scripting/JavaScript/Errors.h"
#include "Core/Scripting/JavaScript/JavaScriptHeap.h"
#include "Core/Scripting/JavaScript/Values.h"
#include "Runtime/DispatchWrapper.h"
#include "Runtime/Numbers.h"

#include <utility>

namespace Orvane {
namespace {

constexpr int NoMember = IScriptObject::UnknownName;
constexpr const char* MembersKey = DUK_HIDDEN_SYMBOL("members");  // of a target, by their numbers

const HostObject& TargetAt(duk_context* context, duk_idx_t index) {
  return JavaScriptHeap::Of(context).Host().AtTarget(duk_get_heapptr(context, index));
}

// The name that a trap gets: a text, or a number.
Text NameOf(duk_context* context) {
  duk_to_string(context, 1);
  return TextAt(context, 1);
}

Variant AsIndex(const Text& name) {
  auto number = TryInt32(name);
  return number && IntToText(*number) == name ? Variant(*number) : Variant(name);
}

bool IsConversion(const Text& name) { return name == u"valueOf" || name == u"toString"; }
bool IsOfFunctions(const Text& name) { return name == u"call" || name == u"apply" || name == u"bind"; }

// What an object without such a member has in common with all others: `toString`, `hasOwnProperty`, `apply`.
duk_ret_t GetInherited(duk_context* context) {
  duk_dup(context, 1);
  duk_get_prop(context, 0);
  return 1;
}

// `"" + WScript.Name` where Name is a method, and `"" + list` with a default member.
duk_ret_t ToPrimitive(duk_context* context) {
  return CallHost(context, [&](JavaScriptHeap& heap) {
    duk_push_this(context);
    const HostObject* object = heap.Host().Find(duk_get_heapptr(context, -1));
    int defaultMember = object && !object->IsMember() ? object->Find({}) : NoMember;
    if (defaultMember != NoMember) PushValue(context, object->Members->Invoke(defaultMember, {}));
    else if (object) PushValue(context, object->AsValue());
    if (duk_is_object(context, -1)) duk_to_string(context, -1);
    return 1;
  });
}

duk_ret_t GetOfMember(duk_context* context, const HostObject& object) {
  Text name = NameOf(context);
  if (IsConversion(name)) return duk_push_c_function(context, ToPrimitive, 0), 1;
  if (object.IsIndexed()) return PushValue(context, object.Members->Invoke(object.Member, {{AsIndex(name)}})), 1;
  if (IsOfFunctions(name)) return GetInherited(context);
  PushValue(context, object.AsValue());
  duk_dup(context, 1);
  duk_get_prop(context, -2);
  return 1;
}

duk_ret_t GetUnknown(duk_context* context, const HostObject& object, const Text& name) {
  int defaultMember = object.Find({});
  Variant index = AsIndex(name);
  if (defaultMember != NoMember && index.IsInteger())
    return PushValue(context, object.Members->Invoke(defaultMember, {{index}})), 1;
  if (IsConversion(name) && defaultMember != NoMember) return duk_push_c_function(context, ToPrimitive, 0), 1;
  return GetInherited(context);
}

duk_ret_t GetOfWhole(duk_context* context, JavaScriptHeap& heap, const HostObject& object) {
  Text name = NameOf(context);
  int member = heap.Host().FindMember(duk_get_heapptr(context, 0), name);
  if (member == NoMember) return GetUnknown(context, object, name);
  if (object.Members->KindOf(member) == ScriptMember::Value)
    heap.Host().Texts().Read(context, *object.Members, member);
  else
    heap.Host().PushMember(context, 0, object, member);
  return 1;
}

void SetOfMember(duk_context* context, const HostObject& object) {
  if (object.IsIndexed())
    return object.Members->Put(object.Member, ValueAt(context, 2), {{AsIndex(NameOf(context))}});
  PushValue(context, object.AsValue());
  duk_dup(context, 1);
  duk_dup(context, 2);
  duk_put_prop(context, -3);
}

void SetOfWhole(duk_context* context, JavaScriptHeap& heap, const HostObject& object) {
  Text name = NameOf(context);
  int member = heap.Host().FindMember(duk_get_heapptr(context, 0), name);
  if (member != NoMember) return heap.Host().Texts().Write(context, *object.Members, member, 2);
  int defaultMember = object.Find({});
  Variant index = AsIndex(name);
  if (defaultMember == NoMember || !index.IsInteger())
    throw EArgumentException(Concat({u"The object has no member ", name}));
  object.Members->Put(defaultMember, ValueAt(context, 2), {{index}});
}

duk_ret_t HasTrap(duk_context* context) {
  return CallHost(context, [&](JavaScriptHeap& heap) {
    duk_push_boolean(context, heap.Host().HasMember(duk_get_heapptr(context, 0), NameOf(context)));
    return 1;
  });
}

duk_ret_t GetTrap(duk_context* context) {
  if (duk_is_symbol(context, 1)) return GetInherited(context);  // the interpreter's own questions
  return CallHost(context, [&](JavaScriptHeap& heap) {
    const HostObject& object = TargetAt(context, 0);
    return object.IsMember() ? GetOfMember(context, object) : GetOfWhole(context, heap, object);
  });
}

duk_ret_t SetTrap(duk_context* context) {
  return CallHost(context, [&](JavaScriptHeap& heap) {
    const HostObject& object = TargetAt(context, 0);
    if (object.IsMember()) SetOfMember(context, object);
    else SetOfWhole(context, heap, object);
    duk_push_true(context);
    return 1;
  });
}

// The target itself, when its wrapper is called: a method, `list.Strings(0)`, or `list(0)`.
duk_ret_t CallTarget(duk_context* context) {
  return CallHost(context, [&](JavaScriptHeap&) {
    std::vector<Variant> arguments = ValuesFrom(context, 0);
    duk_push_current_function(context);
    const HostObject& object = TargetAt(context, -1);
    int member = object.IsMember() ? object.Member : object.Find({});
    PushValue(context, object.Members->Invoke(member, arguments));
    return 1;
  });
}

}  // namespace

void HostObjects::Prepare(duk_context* context) {
  const duk_function_list_entry traps[] = {
      {"has", HasTrap, 2}, {"get", GetTrap, 3}, {"set", SetTrap, 4}, {nullptr, nullptr, 0}};
  duk_push_global_stash(context);
  duk_push_bare_object(context);
  duk_put_function_list(context, -1, traps);
  FHandler = duk_get_heapptr(context, -1);
  duk_put_prop_string(context, -2, "handler");
  duk_pop(context);
  FTexts.Prepare(context);
  PushWrapper(context, {.Members = &FNames}, false);
  FNamesWrapper = duk_get_heapptr(context, -1);
  FNamesTarget = FTargets.at(FNamesWrapper);
  SetOuterScope(context);
}

const HostObject* HostObjects::Find(void* wrapper) const {
  auto found = FTargets.find(wrapper);
  return found == FTargets.end() ? nullptr : &FObjects.at(found->second);
}

bool HostObjects::HasMember(void* target, TextView name) {
  int member = FObjects.at(target).Find(name);
  if (target == FNamesTarget) FFoundName = member;
  return member != NoMember;
}

int HostObjects::FindMember(void* target, TextView name) const {
  return target == FNamesTarget ? FFoundName : FObjects.at(target).Find(name);
}

void HostObjects::Push(duk_context* context, const Ref<TObject>& object) {
  if (auto known = FWrappers.find(object.Get()); known != FWrappers.end()) {
    duk_push_heapptr(context, known->second);
    return;
  }
  Ref<IScriptObject> answering = AsScriptObject(object);
  HostObject added{.Whole = object, .Answering = answering, .Members = answering.Get()};
  PushWrapper(context, added, added.Find({}) != NoMember);
  FWrappers[object.Get()] = duk_get_heapptr(context, -1);
}

void HostObjects::PushWrapper(duk_context* context, HostObject object, bool isCallable) {
  if (isCallable) duk_push_c_function(context, CallTarget, DUK_VARARGS);
  else duk_push_object(context);
  void* target = duk_get_heapptr(context, -1);
  duk_push_heapptr(context, FHandler);
  duk_push_proxy(context, 0);
  void* wrapper = duk_get_heapptr(context, -1);
  ScriptMemory& memory = JavaScriptHeap::Of(context).Memory();
  memory.Watch(target);
  memory.Watch(wrapper);
  FTargets[wrapper] = target;
  FObjects[target] = std::move(object);
}

void HostObjects::PushMember(duk_context* context, duk_idx_t target, const HostObject& whole, int member) {
  if (!duk_get_prop_string(context, target, MembersKey)) {
    duk_pop(context);
    duk_push_bare_object(context);
    duk_dup_top(context);
    duk_put_prop_string(context, target, MembersKey);
  }
  if (duk_get_prop_index(context, -1, duk_uarridx_t(member))) return;
  duk_pop(context);
  HostObject added = whole;
  added.Member = member;
  PushWrapper(context, std::move(added), true);
  duk_dup_top(context);
  duk_put_prop_index(context, -3, duk_uarridx_t(member));
}

void HostObjects::Forget(void* memory) {
  if (auto wrapper = FTargets.find(memory); wrapper != FTargets.end()) {
    const HostObject& object = FObjects.at(wrapper->second);
    if (!object.IsMember()) FWrappers.erase(object.Whole.Get());
    FTargets.erase(wrapper);
    return;
  }
  auto object = FObjects.find(memory);
  FForgotten.push_back(std::move(object->second));
  FObjects.erase(object);
}

void HostObjects::ReleaseForgotten() {
  while (!FForgotten.empty()) std::exchange(FForgotten, {});
}

void HostObjects::Reset() {
  auto objects = std::exchange(FObjects, {{FNamesTarget, {.Members = &FNames}}});
  FWrappers.clear();
  FTargets = {{FNamesWrapper, FNamesTarget}};
  FTexts.Reset();
  ReleaseForgotten();
}

}  // namespace Orvane
