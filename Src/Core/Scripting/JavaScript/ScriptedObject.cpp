#include "Core/Scripting/JavaScript/ScriptedObject.h"

#include "Core/Scripting/JavaScript/Values.h"

#include <algorithm>

namespace Orvane {

TScriptedObject::TScriptedObject(JavaScriptHeap& heap, duk_idx_t index)
    : FHeap(heap.shared_from_this()), FAge(heap.Age()), FNumber(heap.Keep(index)) {}

TScriptedObject::~TScriptedObject() { FHeap->Release(FAge, FNumber); }

template <class Work> void TScriptedObject::WithMember(int id, Work work) {
  FHeap->RunFor(FAge, [&](duk_context* context) {
    FHeap->PushKept(FNumber);
    duk_dup_top(context);
    const Text& name = FNames.at(size_t(id));
    if (!name.empty()) {
      PushText(context, name);
      duk_get_prop(context, -2);
      duk_remove(context, -2);
    }
    work(context);
  });
}

int TScriptedObject::GetIDOfName(TextView name) {
  bool isKnown = false;
  FHeap->RunFor(FAge, [&](duk_context* context) {
    FHeap->PushKept(FNumber);
    if (name.empty()) {
      isKnown = duk_is_callable(context, -1);
    } else {
      PushText(context, name);
      isKnown = duk_has_prop(context, -2);
    }
  });
  if (!isKnown) return UnknownName;
  auto known = std::ranges::find(FNames, name);
  if (known == FNames.end()) known = FNames.emplace(known, name);
  return int(known - FNames.begin());
}

ScriptMember TScriptedObject::KindOf(int id) {
  bool isMethod = false;
  WithMember(id, [&](duk_context* context) { isMethod = duk_is_callable(context, -1); });
  return isMethod ? ScriptMember::Method : ScriptMember::Value;
}

Variant TScriptedObject::Invoke(int id, std::span<const Variant> arguments) {
  Variant result;
  WithMember(id, [&](duk_context* context) {
    if (duk_is_callable(context, -1)) {
      duk_insert(context, -2);  // the function before the object, which is its `this`
      duk_require_stack(context, duk_idx_t(arguments.size()));
      for (const Variant& argument : arguments) PushValue(context, argument);
      duk_call_method(context, duk_idx_t(arguments.size()));
    }
    result = ValueAt(context, -1);
  });
  return result;
}

void TScriptedObject::Put(int id, const Variant& value, std::span<const Variant>) {
  FHeap->RunFor(FAge, [&](duk_context* context) {
    FHeap->PushKept(FNumber);
    PushText(context, FNames.at(size_t(id)));
    PushValue(context, value);
    duk_put_prop(context, -3);
  });
}

bool TScriptedObject::PushIfOf(duk_context* context) const {
  if (FHeap.get() != &JavaScriptHeap::Of(context) || FAge != FHeap->Age()) return false;
  FHeap->PushKept(FNumber);
  return true;
}

}  // namespace Orvane
