#include "Core/Scripting/JavaScript/Values.h"

#include "Core/Scripting/JavaScript/JavaScriptHeap.h"
#include "Core/Scripting/JavaScript/ScriptedObject.h"
#include "Runtime/Exceptions.h"

#include <algorithm>
#include <cmath>

namespace Orvane {
namespace {

constexpr int MaxArrayNesting = 200;  // of arrays; one that contains itself would never end

// The interpreter keeps each half of a surrogate pair as a character of its own, in three bytes.
char* WriteUnit(char* to, char16_t unit) {
  if (unit < 0x80) return *to++ = char(unit), to;
  if (unit < 0x800) {
    *to++ = char(0xC0 | unit >> 6);
  } else {
    *to++ = char(0xE0 | unit >> 12);
    *to++ = char(0x80 | (unit >> 6 & 0x3F));
  }
  *to++ = char(0x80 | (unit & 0x3F));
  return to;
}

// A character beyond the first 65,536 may also stand there as one, in four bytes.
const char* ReadCharacter(const char* from, Text& to) {
  auto first = uint8_t(*from++);
  if (first < 0x80) return to += char16_t(first), from;
  int following = first < 0xE0 ? 1 : first < 0xF0 ? 2 : 3;
  uint32_t character = first & (0x3Fu >> following);
  for (; following > 0; following--) character = character << 6 | (uint8_t(*from++) & 0x3F);
  AppendCharacter(to, character);
  return from;
}

double MillisecondsOf(TDateTime local) { return double(ToUnixMilliseconds(ToUtc(local))); }

Variant ToVariantDate(double milliseconds) {
  if (std::isnan(milliseconds)) return Variant::Null();
  double seconds = std::floor(milliseconds / 1000);
  return ToLocal(FromUnixTime(int64_t(seconds), int64_t(milliseconds - seconds * 1000) * 1'000'000));
}

Variant ToVariantNumber(double number) {
  bool isInteger = number >= INT32_MIN && number <= INT32_MAX && number == std::trunc(number);
  return isInteger ? Variant(int32_t(number)) : Variant(number);
}

void PushArray(duk_context* context, const Variant::Items& items) {
  duk_require_stack(context, 4);
  duk_push_array(context);
  for (size_t i = 0; i < items.size(); i++) {
    PushValue(context, items[i]);
    duk_put_prop_index(context, -2, duk_uarridx_t(i));
  }
}

void PushObject(duk_context* context, const Ref<TObject>& object) {
  auto scripted = Cast<TScriptedObject>(object);
  if (!object) duk_push_null(context);
  else if (!scripted || !scripted->PushIfOf(context)) JavaScriptHeap::Of(context).Host().Push(context, object);
}

Variant NestedValueAt(duk_context* context, duk_idx_t index, int nesting);

Variant ArrayAt(duk_context* context, duk_idx_t index, int nesting) {
  size_t length = duk_get_length(context, index);
  if (nesting > MaxArrayNesting || length > JavaScriptHeap::Of(context).MemoryLimit() / sizeof(Variant))
    throw EArgumentException(u"The array is too large");
  duk_require_stack(context, 4);
  Variant::Items items(length);
  for (size_t i = 0; i < length; i++) {
    duk_get_prop_index(context, index, duk_uarridx_t(i));
    items[i] = NestedValueAt(context, -1, nesting + 1);
    duk_pop(context);
  }
  return items;
}

Variant ObjectAt(duk_context* context, duk_idx_t index, int nesting) {
  JavaScriptHeap& heap = JavaScriptHeap::Of(context);
  if (const HostObject* host = heap.Host().Find(duk_get_heapptr(context, index))) return host->AsValue();
  if (duk_is_array(context, index)) return ArrayAt(context, index, nesting);
  BuiltInKind kind = KindOfObject(context, index);
  if (kind == BuiltInKind::Other) return Variant(Make<TScriptedObject>(heap, index));
  duk_dup(context, index);
  if (kind == BuiltInKind::Date) duk_to_number(context, -1);
  else duk_to_primitive(context, -1, DUK_HINT_NONE);
  Variant value = kind == BuiltInKind::Date ? ToVariantDate(duk_get_number(context, -1)) : ValueAt(context, -1);
  duk_pop(context);
  return value;
}

Variant NestedValueAt(duk_context* context, duk_idx_t index, int nesting) {
  switch (duk_get_type(context, index)) {
    case DUK_TYPE_NULL: return Variant::Null();
    case DUK_TYPE_BOOLEAN: return bool(duk_get_boolean(context, index));
    case DUK_TYPE_NUMBER: return ToVariantNumber(duk_get_number(context, index));
    case DUK_TYPE_STRING: return TextAt(context, index);
    case DUK_TYPE_OBJECT: return ObjectAt(context, duk_normalize_index(context, index), nesting);
    default: return {};
  }
}

}  // namespace

// Both ways, plain ASCII is as long in bytes as in characters, and copied as a whole.
void PushText(duk_context* context, TextView text) {
  if (const Bytes plain = ToUtf8(text); plain.size() == text.size())
    return void(duk_push_lstring(context, plain.data(), plain.size()));
  Bytes bytes(text.size() * 3, '\0');
  char* end = bytes.data();
  for (char16_t unit : text) end = WriteUnit(end, unit);
  duk_push_lstring(context, bytes.data(), size_t(end - bytes.data()));
}

Text TextAt(duk_context* context, duk_idx_t index, size_t firstByte) {
  size_t size = 0;
  const char* from = duk_get_lstring(context, index, &size);
  const char* end = from + size;
  const size_t length = duk_get_length(context, index);
  from += firstByte;
  if (length == size) return FromUtf8({from, end});
  Text text;
  text.reserve(std::min(length, size_t(end - from)));
  while (from < end) from = ReadCharacter(from, text);
  return text;
}

void PushValue(duk_context* context, const Variant& value) {
  switch (value.Type()) {
    case VariantType::Empty: return duk_push_undefined(context);
    case VariantType::Null: return duk_push_null(context);
    case VariantType::Boolean: return duk_push_boolean(context, value.ToBool());
    case VariantType::Date: return PushDate(context, MillisecondsOf(value.ToDateTime()));
    case VariantType::Array: return PushArray(context, value.ToArray());
    case VariantType::Object: return PushObject(context, value.ToObject());
    default: break;
  }
  if (const Text* text = value.IfText()) PushText(context, *text);
  else duk_push_number(context, value.ToDouble());
}

Variant ValueAt(duk_context* context, duk_idx_t index) { return NestedValueAt(context, index, 0); }

std::vector<Variant> ValuesFrom(duk_context* context, duk_idx_t first) {
  std::vector<Variant> values;
  for (duk_idx_t i = first; i < duk_get_top(context); i++) values.push_back(ValueAt(context, i));
  return values;
}

}  // namespace Orvane
