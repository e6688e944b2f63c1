// The interpreter, compiled from the one source that its package brings. What follows it needs its inner parts.
#define DUK_COMPILING_DUKTAPE
#include "Core/Scripting/JavaScript/Duktape.h"

#include <random>
#include <stdexcept>

#include <duktape.c>

namespace Orvane {

int IsInterrupted(duk_hthread* thread) {
  auto& guard = *static_cast<ScriptGuard*>(thread->heap->heap_udata);
  if (!guard.Interrupted.load(std::memory_order_relaxed)) return false;
  if (!guard.InterruptedLine) guard.InterruptedLine = CurrentLine(thread);
  return true;
}

int MustUnwind(duk_hthread* thread) {
  if (IsInterrupted(thread)) {
    thread->interrupt_counter = 0;  // or a script that catches this error could go on for a while
    return true;
  }
  return __builtin_frame_address(0) < static_cast<ScriptGuard*>(thread->heap->heap_udata)->StackEnd;
}

bool IsEndingNeed(duk_context* context) {
  return context->heap->ms_running || context->heap->creating_error;
}

int32_t CurrentLine(duk_context* context) {
  duk_hthread_sync_currpc(context);
  for (duk_activation* each = context->callstack_curr; each; each = each->parent) {
    duk_hobject* function = DUK_ACT_GET_FUNC(each);
    if (!function || !DUK_HOBJECT_IS_COMPFUNC(function)) continue;
    duk_push_hobject(context, function);
    auto line = duk_hobject_pc2line_query(context, -1, duk_hthread_get_act_prev_pc(context, each));
    duk_pop(context);
    return int32_t(line);
  }
  return 0;
}

double RandomNumber() {
  thread_local std::mt19937_64 numbers{std::random_device()()};
  return double(numbers() >> 11) * 0x1p-53;
}

void SetOuterScope(duk_context* context) {
  duk_hobject* global = context->builtins[DUK_BIDX_GLOBAL_ENV];
  auto flags = DUK_HOBJECT_FLAG_EXTENSIBLE | DUK_HOBJECT_CLASS_AS_FLAGS(DUK_HOBJECT_CLASS_OBJENV);
  duk_hobjenv* outer = duk_hobjenv_alloc(context, flags);
  outer->target = duk_require_hobject(context, -1);
  DUK_HOBJECT_INCREF(context, outer->target);
  DUK_HOBJECT_SET_PROTOTYPE_INIT_INCREF(context, global, reinterpret_cast<duk_hobject*>(outer));
  duk_pop(context);
}

BuiltInKind KindOfObject(duk_context* context, duk_idx_t index) {
  switch (DUK_HOBJECT_GET_CLASS_NUMBER(duk_require_hobject(context, index))) {
    case DUK_HOBJECT_CLASS_DATE: return BuiltInKind::Date;
    case DUK_HOBJECT_CLASS_BOOLEAN:
    case DUK_HOBJECT_CLASS_NUMBER:
    case DUK_HOBJECT_CLASS_STRING: return BuiltInKind::Wrapper;
    default: return BuiltInKind::Other;
  }
}

// Not by `new Date`, since scripts may have put something else in its place.
void PushDate(duk_context* context, double milliseconds) {
  auto flags = DUK_HOBJECT_FLAG_EXTENSIBLE | DUK_HOBJECT_FLAG_FASTREFS |
               DUK_HOBJECT_CLASS_AS_FLAGS(DUK_HOBJECT_CLASS_DATE);
  duk_push_object_helper(context, flags, DUK_BIDX_DATE_PROTOTYPE);
  duk_push_number(context, milliseconds);
  duk_xdef_prop_stridx_short(context, -2, DUK_STRIDX_INT_VALUE, DUK_PROPDESC_FLAGS_W);
}

}  // namespace Orvane
