#include "Core/Scripting/JavaScript/HostTexts.h"

#include "Core/Scripting/JavaScript/Values.h"

#include <algorithm>

namespace Orvane {

void HostTexts::Prepare(duk_context* context) {
  duk_push_global_stash(context);
  duk_push_array(context);
  FKept = duk_get_heapptr(context, -1);
  duk_put_prop_string(context, -2, "texts");
  duk_pop(context);
}

HostTexts::Known* HostTexts::Find(uint64_t change) {
  auto known = std::ranges::find(FKnown, change, &Known::Change);
  return change && known != FKnown.end() ? &*known : nullptr;
}

void HostTexts::Keep(duk_context* context, Known& known, uint64_t change, duk_idx_t index) {
  duk_push_heapptr(context, FKept);
  duk_dup(context, index);
  known = {change, duk_get_heapptr(context, -1)};
  duk_put_prop_index(context, -2, duk_uarridx_t(&known - FKnown.data()));
  duk_pop(context);
}

void HostTexts::Read(duk_context* context, IScriptObject& members, int member) {
  const bool areAny = FKnown[0].Text;
  if (const Known* known = areAny ? Find(members.ChangeOfText(member)) : nullptr)
    duk_push_heapptr(context, known->Text);
  else
    PushValue(context, members.Invoke(member, {}));
}

void HostTexts::Write(duk_context* context, IScriptObject& members, int member, duk_idx_t index) {
  if (!IsGrown(context, index)) return members.Put(member, ValueAt(context, index));
  const uint64_t before = members.ChangeOfText(member);
  Known* known = Find(before);
  const size_t old = known ? BytesFrom(context, index, known->Text) : 0;
  if (!old || !members.TryAppend(member, TextAt(context, index, old), SIZE_MAX))
    members.Put(member, ValueAt(context, index));
  // Somebody else may have changed the text meanwhile.
  if (!before || members.ChangeOfText(member) != before + 1) return;
  if (!known) known = &FKnown[FOldest++ % FKnown.size()];
  Keep(context, *known, before + 1, index);
}

}  // namespace Orvane
