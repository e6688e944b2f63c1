/*
 * Implements the values that scripts compute with: how they are made, converted, shared and freed.
 * Numbers lie in the value itself, while texts, arrays and objects lie in counted bodies that
 * copies of the value share. Text and array bodies take their bytes from the interpreter's Memory
 * before they grow and give them back when they are destroyed. Whoever writes to a shared body
 * must first have it alone, through OwnArray or a TryAppend that succeeds. Host data comes in
 * through the constructor from Variant and leaves through ToVariant; objects are converted by
 * asking for their default member in Plain.
 */
#include "Core/Scripting/VBScript/Value.h"

#include "Core/Scripting/VBScript/Class.h"
#include "Core/Utils/SecretsInSight.h"
#include "Runtime/Numbers.h"

#include <algorithm>
#include <cmath>

namespace Orvane::VBScript {
namespace {

constexpr int DeepestArray = 50;  // arrays within arrays that the host gets

// A number fits when the cast gives it back unchanged: 300 as a Byte becomes 44, and -1 becomes
// 255, so both need an Integer.
bool FitsInto(Type type, int64_t value) {
  switch (type) {
    case Type::Boolean: return false;  // sums of truths are numbers
    case Type::Byte: return value == uint8_t(value);
    case Type::Integer: return value == int16_t(value);
    default: return value == int32_t(value);
  }
}

// An array of the host's values from the element `at` on; further dimensions are arrays within arrays.
Variant ItemsOf(const ArrayBody& array, size_t dimension, size_t at, size_t step, int depth) {
  Variant::Items items;
  const size_t count = size_t(array.Dimensions[dimension]);
  // Only checks that there is room, before reserve asks for it: what the host gets isn't counted
  // as the script's memory.
  array.Owner.Check(count * sizeof(Variant));
  // The first dimension runs fastest, as in ArrayBody::Find. With sizes 2 and 3 the outer loop
  // starts at 0 and 1, and the inner one goes on in steps of 2: 0, 2, 4 and 1, 3, 5.
  items.reserve(count);
  for (size_t i = 0; i < count; i++, at += step)
    items.push_back(dimension + 1 == array.Dimensions.size()
                        ? array.Items[at].ToVariant(depth + 1)
                        : ItemsOf(array, dimension + 1, at, step * count, depth));
  return items;
}

ArrayBody* ArrayOf(Memory& memory, const Variant::Items& items) {
  // Held by unique_ptr while the items are converted, since each conversion can raise. The
  // released pointer carries the one reference that the constructor of Value takes over.
  auto array = std::make_unique<ArrayBody>(memory, ArrayBody::Sizes{int32_t(items.size())});
  for (size_t i = 0; i < items.size(); i++) array->Items[i] = Value(memory, items[i]);
  return array.release();
}

size_t CountItems(const ArrayBody::Sizes& sizes) {
  // Without this, an array with no dimensions would count as one element, the product of nothing.
  if (sizes.empty()) return 0;
  size_t count = 1;
  for (int32_t size : sizes)
    if (__builtin_mul_overflow(count, size_t(size), &count)) throw Failure(Error::OutOfMemory);
  return count;
}

// Takes the memory as well as computing it. The caller must keep the result as Taken, for the
// destructor to give back.
size_t SizeOfArray(Memory& memory, const ArrayBody::Sizes& sizes) {
  size_t bytes;
  if (__builtin_mul_overflow(CountItems(sizes), sizeof(Value), &bytes)) throw Failure(Error::OutOfMemory);
  memory.Take(bytes);
  return bytes;
}

// Arrays may be nested as deep as memory allows: too deep for destructors that call each other.
void FreeArray(ArrayBody* outermost) {
  std::vector<ArrayBody*> unused{outermost};
  while (!unused.empty()) {
    std::unique_ptr<ArrayBody> array(unused.back());
    unused.pop_back();
    for (Value& item : array->Items)
      if (ArrayBody* inner = item.ReleaseArray()) unused.push_back(inner);
  }
}

}  // namespace

TextBody::TextBody(Memory& memory, Text content)
    : Counted(memory), Taken(content.capacity() * sizeof(char16_t) + sizeof(TextBody)) {
  // Take can raise; the destructor doesn't run then, so nothing is given back that wasn't taken.
  // The capacity is what counts, not the length, and is read before the text is moved.
  memory.Take(Taken);
  Content = std::move(content);
}

// Taken is declared before Dimensions and therefore initialized first, while `sizes` is still
// whole.
ArrayBody::ArrayBody(Memory& memory, Sizes sizes, bool isFixed)
    : Counted(memory), Taken(SizeOfArray(memory, sizes)), Dimensions(std::move(sizes)), IsFixed(isFixed) {
  Items.resize(CountItems(Dimensions));
}

Value* ArrayBody::Find(std::span<const int32_t> indexes) {
  if (indexes.size() != Dimensions.size() || indexes.empty()) return nullptr;
  size_t at = 0, step = 1;
  for (size_t i = 0; i < indexes.size(); i++) {
    if (indexes[i] < 0 || indexes[i] >= Dimensions[i]) return nullptr;
    // With sizes 2 and 3, the indexes 1 and 2 give 1 + 2 * 2 = 5, the last of six.
    at += size_t(indexes[i]) * step;
    step *= size_t(Dimensions[i]);
  }
  return &Items[at];
}

void ArrayBody::Resize(Sizes sizes) {
  // All dimensions but the last must stay the same: 2 by 3 can become 2 by 5, not 3 by 3. As the
  // last one runs slowest, the elements then keep their offsets. An array without dimensions takes
  // any.
  const size_t kept = Dimensions.empty() ? 0 : Dimensions.size() - 1;
  const bool isAlike = Dimensions.empty() || sizes.size() == Dimensions.size();
  if (!isAlike || !std::equal(sizes.begin(), sizes.begin() + ptrdiff_t(kept), Dimensions.begin()))
    throw Failure(Error::SubscriptOutOfRange);
  // The new size is taken before the old one is given back, so there must be room for both for a
  // moment; if there isn't, the array is unchanged.
  const size_t taken = SizeOfArray(Owner, sizes);
  Owner.Give(std::exchange(Taken, taken));
  const size_t count = CountItems(sizes);
  // Objects among the dropped items may run a script at their end, which must find the array complete.
  const auto first = Items.begin() + ptrdiff_t(std::min(count, Items.size()));
  // Destroyed on return, after Items and Dimensions have their new sizes.
  const std::vector<Value> dropped(std::make_move_iterator(first), std::make_move_iterator(Items.end()));
  Items.resize(count);
  Dimensions = std::move(sizes);
}

ObjectBody::~ObjectBody() {
  // Lets go of the second reference to the object first, so that a count of 1 means that Object is
  // the last. The object's own count is asked because several bodies can hold the same object.
  Script = nullptr;
  if (Object && Object->GetRefCount() == 1)
    if (auto* instance = dynamic_cast<Instance*>(Object.Get())) instance->Terminate();
}

Value::Value(Memory& memory, Text text) : FType(Type::Text) { FData.Text = new TextBody(memory, std::move(text)); }

Value::Value(Memory& memory, Ref<TObject> object) : FType(Type::Object) {
  // Nothing has no body at all, which is why code that uses FData.Object tests it for null.
  FData.Object = object ? new ObjectBody(memory, std::move(object)) : nullptr;
}

Value::Value(Memory& memory, const Variant& value) {
  switch (value.Type()) {
    case VariantType::Empty: return;
    case VariantType::Null: FType = Type::Null; return;
    case VariantType::Boolean: *this = Value(value.ToBool()); return;
    case VariantType::Byte: *this = Whole(value.ToInt(), Type::Byte); return;
    // Becomes at least a Long, however small, and a Double beyond 32 bits.
    case VariantType::Integer: *this = Whole(value.ToInt(), Type::Long); return;
    case VariantType::UInt64: *this = Number(value.ToDouble()); return;
    case VariantType::Single: *this = Number(value.ToDouble(), Type::Single); return;
    case VariantType::Double: *this = Number(value.ToDouble()); return;
    case VariantType::Currency: *this = Number(value.ToDouble(), Type::Currency); return;
    case VariantType::Date: *this = Date(value.ToDouble()); return;
    case VariantType::Object: *this = Value(memory, value.ToObject()); return;
    case VariantType::Array: *this = Value(ArrayOf(memory, value.ToArray())); return;
    default: break;
  }
  *this = value.IsText() ? Value(memory, value.ToText()) : Whole(value.ToInt());
}

Value Value::Nothing() {
  Value value(Type::Object, 0);
  value.FData.Object = nullptr;
  return value;
}

// 40000 doesn't survive the cast to 16 bits and becomes a Long; 3000000000 fits none and becomes a
// Double. With Long as the least, 5 is a Long too.
Value Value::Whole(int64_t value, Type least) {
  for (Type type : {Type::Boolean, Type::Byte, Type::Integer, Type::Long})
    if (type >= least && FitsInto(type, value)) return Value(type, value);
  return Number(double(value));
}

Value Value::Number(double value, Type type) {
  if (type == Type::Single) value = double(float(value));
  // Four decimals: 2.00016 becomes 2.0002.
  if (type == Type::Currency) value = std::nearbyint(value * 10000) / 10000;
  // A date before day 0 carries its time as a fraction away from zero, so -657434.75 still belongs
  // to the first day and -657435 is the first number refused.
  const bool isTooGreat = (type == Type::Currency && std::fabs(value) > 922337203685477) ||
                          (type == Type::Date && (value <= FirstDate - 1 || value >= EndOfDates));
  if (!std::isfinite(value) || isTooGreat) throw Failure(Error::Overflow);
  Value result;
  result.FType = type;
  result.FData.Number = value;
  return result;
}

// Called when the count has reached 0. Arrays go through FreeArray, which doesn't recurse into
// nested ones.
void Value::Free() noexcept {
  if (FType == Type::Text) delete FData.Text;
  else if (FType == Type::Object) delete FData.Object;
  else FreeArray(FData.Array);
}

ArrayBody* Value::ReleaseArray() {
  if (FType != Type::Array) return nullptr;
  // Empty from here on, so that the destructor doesn't count the array down a second time.
  FType = Type::Empty;
  return --FData.Array->Count == 0 ? FData.Array : nullptr;
}

Ref<TObject> Value::GetObject() const { return FData.Object ? FData.Object->Object : nullptr; }
IScriptObject* Value::GetScriptObject() const { return FData.Object ? FData.Object->Script.Get() : nullptr; }

// An empty name asks for the default member, and calling it may run script code. The result is
// never an object, so ToText, ToNumeric and ToBoolean, which call themselves on it, go one level
// deep.
Value Value::Plain() const {
  if (FType != Type::Object) return *this;
  if (!FData.Object) throw Failure(Error::ObjectNotSet);
  IScriptObject* object = GetScriptObject();
  int id = object ? object->GetIDOfName({}) : IScriptObject::UnknownName;
  if (id == IScriptObject::UnknownName) throw Failure(Error::NoSuchMember);
  Value value(FData.Object->Owner, object->Invoke(id, {}));
  if (value.Is(Type::Object)) throw Failure(Error::TypeMismatch, Describe());
  return value;
}

Value Value::ToNumeric() const {
  // Keeps the number of a truth: True is -1.
  if (IsNumber()) return FType == Type::Boolean ? Value(Type::Integer, FData.Whole) : *this;
  if (FType == Type::Empty) return Value(Type::Integer, 0);
  if (FType == Type::Object) return Plain().ToNumeric();
  if (FType == Type::Null) throw Failure(Error::InvalidNull);
  if (FType == Type::Text)
    if (auto number = TryNumber(GetText())) return Number(*number);
  throw Failure(Error::TypeMismatch, Describe());
}

double Value::ToNumber() const { return IsNumber() ? GetNumber() : ToNumeric().GetNumber(); }

int64_t Value::ToWhole() const {
  if (IsWhole()) return FData.Whole;
  double rounded = std::nearbyint(ToNumber());
  // Tested before the cast, which is undefined for a double that doesn't fit.
  if (rounded < INT32_MIN || rounded > INT32_MAX) throw Failure(Error::Overflow);
  return int64_t(rounded);
}

bool Value::ToBoolean() const {
  // The two words are accepted in place of numbers; other texts must be numbers, so "2" is true
  // and "yes" raises a type mismatch.
  if (FType == Type::Text) {
    if (SameText(GetText(), u"True")) return true;
    if (SameText(GetText(), u"False")) return false;
  }
  return FType == Type::Object ? Plain().ToBoolean() : ToNumber() != 0;
}

Text Value::ToText() const {
  switch (FType) {
    case Type::Empty: return {};
    case Type::Null: throw Failure(Error::InvalidNull);
    case Type::Boolean: return BoolToText(FData.Whole != 0);
    case Type::Text: return GetText();
    case Type::Date: return DateToText(FData.Number);
    // A Single has about seven significant digits; more would show the noise of its conversion to
    // double.
    case Type::Single: return NumberToText(FData.Number, 7);
    case Type::Object: return Plain().ToText();
    case Type::Array: throw Failure(Error::TypeMismatch);
    default: return IsWhole() ? IntToText(FData.Whole) : NumberToText(FData.Number);
  }
}

Variant Value::ToVariant(int depth) const {
  switch (FType) {
    case Type::Empty: return {};
    case Type::Null: return Variant::Null();
    case Type::Boolean: return FData.Whole != 0;
    case Type::Byte: return uint8_t(FData.Whole);
    case Type::Integer: return int16_t(FData.Whole);
    case Type::Long: return int32_t(FData.Whole);
    case Type::Single: return float(FData.Number);
    case Type::Double: return FData.Number;
    case Type::Currency: return Variant::Currency(FData.Number);
    case Type::Date: return TDateTime(FData.Number);
    case Type::Text: return GetText();
    case Type::Object: return GetObject();
    case Type::Array: break;
  }
  // Counts arrays held as items of arrays; the dimensions of one array don't add to it. ItemsOf
  // needs at least one dimension, hence the separate case for none.
  if (depth > DeepestArray) throw Failure(Error::OutOfStack);
  return GetArray().Dimensions.empty() ? Variant(Variant::Items()) : ItemsOf(GetArray(), 0, 0, 1, depth);
}

Text Value::Describe() const {
  // Hide gets the whole text before it is cut to 100 characters, not a piece of it.
  if (FType == Type::Text) return Concat({u"[string: \"", Copy(TSecretsInSight::Hide(GetText()), 1, 100), u"\"]"});
  if (FType == Type::Object) return u"[object]";
  if (FType == Type::Array) return u"[array]";
  if (FType == Type::Null) return u"[null]";
  if (FType == Type::Empty) return u"[undefined]";
  return Concat({u"[number: ", ToText(), u"]"});
}

ArrayBody& Value::OwnArray() {
  ArrayBody& shared = *FData.Array;
  // Calls that hold a reference to an element don't count as other holders: with a Count of 2 and
  // one lock the array is changed in place, with no lock it is copied. Inner arrays are shared by
  // the copy until they are written to in turn.
  if (shared.Count - shared.Locks > 1) {
    auto own = std::make_unique<ArrayBody>(shared.Owner, shared.Dimensions, shared.IsFixed);
    std::ranges::copy(shared.Items, own->Items.begin());
    *this = Value(own.release());
  }
  return *FData.Array;
}

bool Value::TryAppend(TextView text) {
  TextBody& body = *FData.Text;
  if (body.Count > 1) return false;
  const size_t length = body.Content.size() + text.size();
  // Grows to at least double, so that a loop that appends doesn't copy the text each time. At a
  // capacity of 100, a length of 105 asks for 200 and takes 200 bytes more. Taken grows along with
  // it, since the destructor gives back that amount.
  if (size_t before = body.Content.capacity(); length > before) {
    body.Owner.CheckText(length);
    const size_t more = (std::max(length, before * 2) - before) * sizeof(char16_t);
    body.Owner.Take(more);
    body.Taken += more;
    body.Content.reserve(std::max(length, before * 2));
  }
  body.Content += text;
  return true;
}

}  // namespace Orvane::VBScript
