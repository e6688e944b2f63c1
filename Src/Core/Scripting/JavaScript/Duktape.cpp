// The interpreter, compiled from the one source that its package brings, with Duktape.patch applied to it. What
// follows it needs its inner parts.
#define DUK_COMPILING_DUKTAPE
#include "Core/Scripting/JavaScript/Duktape.h"

#include <cstring>
#include <random>
#include <stdexcept>
#include <string_view>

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

// ---- Texts that grow ----

// The interpreter makes a new text of each `text += more`. So that it needn't copy the old one, a long text lies in a
// block with room behind it, and the new text shares the block. The old one then has no zero behind it any more.
namespace {

constexpr duk_uint32_t MinGrowing = 4096;  // bytes

struct TextBlock {
  uint32_t Holders;  // texts, and whoever works on the block
  uint32_t Used, Size;

  char* Letters() { return reinterpret_cast<char*>(this + 1); }
  static TextBlock* At(const void* letters) {
    return reinterpret_cast<TextBlock*>(const_cast<void*>(letters)) - 1;
  }
  static TextBlock* Of(duk_hstring* text) {
    return DUK_HSTRING_HAS_EXTDATA(text) ? At(DUK_HSTRING_GET_DATA(text)) : nullptr;
  }
};

// A new block that begins with the text. Nothing when memory has run out.
TextBlock* CopyToBlock(duk_heap* heap, duk_hstring* text, size_t size) {
  auto block = static_cast<TextBlock*>(DUK_ALLOC(heap, sizeof(TextBlock) + size + 1));
  if (!block) return nullptr;
  *block = {.Holders = 1, .Used = text->blen, .Size = uint32_t(size)};
  std::memcpy(block->Letters(), DUK_HSTRING_GET_DATA(text), text->blen);
  block->Letters()[text->blen] = 0;
  return block;
}

// The block of the text, or a new one, for a text that begins in the same way.
TextBlock* BlockToGrow(duk_heap* heap, duk_hstring* text, size_t size) {
  TextBlock* block = TextBlock::Of(text);
  bool isLongest = block && (block->Used == text->blen || block->Holders == 1);
  if (isLongest && size <= block->Size) return block->Holders++, block;
  // Most texts are joined only once, and need no room.
  TextBlock* roomy = isLongest ? CopyToBlock(heap, text, size + size / 2) : nullptr;
  return roomy ? roomy : CopyToBlock(heap, text, size);
}

// The interpreter would count the characters of each new text from its beginning.
void AddUpCharacters(duk_hstring* joined, duk_hstring* text, duk_hstring* more) {
  if (joined->clen || !text->clen) return;
  joined->clen = duk_uint32_t(text->clen + duk_hstring_get_charlen(more));
  if (joined->clen == joined->blen) DUK_HSTRING_SET_ASCII(joined);
}

}  // namespace

const void* KeepInBlock(void* guard, const void* letters) {
  if (static_cast<ScriptGuard*>(guard)->Joined != letters) return nullptr;
  TextBlock::At(letters)->Holders++;
  return letters;
}

void ReleaseBlock(duk_heap* heap, const void* letters) {
  TextBlock* block = TextBlock::At(letters);
  if (--block->Holders == 0) DUK_FREE(heap, block);
}

// Puts the two texts on top of the stack together. False, and nothing done, where the interpreter has to do it.
bool JoinInPlace(duk_hthread* thread) {
  duk_hstring* text = duk_get_hstring(thread, -2);
  if (!text || text->blen < MinGrowing || DUK_HSTRING_HAS_SYMBOL(text)) return false;
  duk_hstring* more = duk_to_hstring(thread, -1);
  const size_t size = size_t(text->blen) + more->blen;
  if (size > DUK_HSTRING_MAX_BYTELEN) return false;
  duk_heap* heap = thread->heap;
  TextBlock* block = BlockToGrow(heap, text, size);
  if (!block) return false;
  std::memcpy(block->Letters() + text->blen, DUK_HSTRING_GET_DATA(more), more->blen);
  block->Letters()[size] = 0;
  block->Used = uint32_t(size);

  auto& joined = static_cast<ScriptGuard*>(heap->heap_udata)->Joined;
  joined = block->Letters();
  duk_hstring* result = duk_heap_strtable_intern(heap, reinterpret_cast<duk_uint8_t*>(block->Letters()), size);
  joined = nullptr;
  if (result) {
    AddUpCharacters(result, text, more);
    duk_push_hstring(thread, result);
    duk_replace(thread, -3);
    duk_pop(thread);
  }
  ReleaseBlock(heap, block->Letters());
  return result;
}

bool IsGrown(duk_context* context, duk_idx_t index) {
  duk_hstring* text = duk_get_hstring(context, index);
  return text && TextBlock::Of(text);
}

size_t BytesFrom(duk_context* context, duk_idx_t index, void* text) {
  auto start = static_cast<duk_hstring*>(text);
  duk_hstring* grown = duk_require_hstring(context, index);
  const TextBlock* block = TextBlock::Of(grown);
  return block && block == TextBlock::Of(start) && start->blen <= grown->blen ? start->blen : 0;
}

// For those parts of the interpreter that read until they find the zero.
void EndWithZero(duk_hthread* thread, duk_hstring* text) {
  TextBlock* shared = TextBlock::Of(text);
  if (!shared || !shared->Letters()[text->blen]) return;
  TextBlock* own = CopyToBlock(thread->heap, text, text->blen);
  if (!own) DUK_ERROR_ALLOC_FAILED(thread);
  reinterpret_cast<duk_hstring_external*>(text)->extdata = reinterpret_cast<duk_uint8_t*>(own->Letters());
  ReleaseBlock(thread->heap, shared->Letters());
}

}  // namespace Orvane
