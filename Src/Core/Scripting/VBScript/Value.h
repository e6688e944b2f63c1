#pragma once

#include "Core/Scripting/VBScript/Errors.h"
#include "Runtime/DispatchWrapper.h"

#include <optional>

namespace Orvane::VBScript {

// What the texts and arrays of one interpreter take, and may take.
class Memory {
public:
  explicit Memory(size_t limit) : FLimit(limit) {}
  void Check(size_t bytes) const {
    if (bytes > FLimit - FUsed) throw Failure(Error::OutOfMemory);
  }
  void CheckText(size_t length) const { Check(length > FLimit ? length : length * sizeof(char16_t)); }
  size_t RoomForText() const { return (FLimit - FUsed) / sizeof(char16_t); }
  void Take(size_t bytes) {
    Check(bytes);
    FUsed += bytes;
  }
  void Give(size_t bytes) { FUsed -= bytes; }

private:
  size_t FLimit, FUsed = 0;
};

// In the order in which arithmetic widens; the last three are held outside of the value and counted.
enum class Type : uint8_t {
  Empty, Null, Boolean, Byte, Integer, Long, Single, Double, Currency, Date, Text, Object, Array
};

struct Counted {
  explicit Counted(Memory& memory) : Owner(memory) {}
  int Count = 1;  // of one thread only, like all of an interpreter
  Memory& Owner;
};
struct TextBody;
struct ArrayBody;
struct ObjectBody;

// One value of a script. It is small and cheap to copy, since loops are made of such copies; `Variant` is what the
// host gets.
class Value {
public:
  Value() = default;
  Value(const Value& other) : FType(other.FType), FData(other.FData) {
    if (Counted* body = Body()) body->Count++;
  }
  Value(Value&& other) noexcept : FType(other.FType), FData(other.FData) { other.FType = Type::Empty; }
  Value& operator=(Value other) noexcept {
    std::swap(FType, other.FType);
    std::swap(FData, other.FData);
    return *this;
  }
  ~Value() {
    if (Counted* body = Body(); body && --body->Count == 0) Free();
  }

  Value(bool value) : FType(Type::Boolean) { FData.Whole = value ? -1 : 0; }
  Value(Memory& memory, Text text);
  Value(Memory& memory, Ref<TObject> object);
  Value(ArrayBody* array) : FType(Type::Array) { FData.Array = array; }  // takes over the only reference
  Value(Memory& memory, const Variant& value);
  template <class T> requires std::is_arithmetic_v<T> || std::is_pointer_v<T>
  Value(T) = delete;  // would quietly become a truth

  static Value Null() { return Value(Type::Null, 0); }
  static Value Nothing();
  // The narrowest type that holds the number, but none below `least`.
  static Value Whole(int64_t value, Type least = Type::Integer);
  static Value Number(double value, Type type = Type::Double);  // raises Overflow
  static Value Date(double value) { return Number(value, Type::Date); }

  Type GetType() const { return FType; }
  bool Is(Type type) const { return FType == type; }
  bool IsWhole() const { return FType >= Type::Boolean && FType <= Type::Long; }
  bool IsNumber() const { return FType >= Type::Boolean && FType <= Type::Date; }

  int64_t GetWhole() const { return FData.Whole; }     // of a whole number
  double GetNumber() const { return IsWhole() ? double(FData.Whole) : FData.Number; }  // of any number
  const Text& GetText() const;
  ArrayBody& GetArray() const { return *FData.Array; }  // to read its elements; others may hold it too
  Memory& GetMemory() const { return FData.Body->Owner; }  // of a text or an array
  Ref<TObject> GetObject() const;
  IScriptObject* GetScriptObject() const;  // null when scripts can't use it

  // Each raises when the value has no such form. An object stands for the value of its default member.
  double ToNumber() const;
  int64_t ToWhole() const;  // rounded, halves to the even neighbour; within 32 bits
  bool ToBoolean() const;
  Text ToText() const;
  Value ToNumeric() const;  // the same as a number: texts become Double, Empty and True whole numbers
  Value Plain() const;
  Variant ToVariant(int depth = 0) const;
  Text Describe() const;  // as errors name it

  // The array, which nobody else sees changing: it is copied first if others hold it too.
  ArrayBody& OwnArray();
  void LockArray(int change);
  bool IsSameTextAs(const Value& other) const { return Is(Type::Text) && FData.Text == other.FData.Text; }
  // Adds to a text in place. False when others hold it too.
  bool TryAppend(TextView text);
  // Lets go of an array, and gives it when nobody else holds it: the caller frees it.
  ArrayBody* ReleaseArray();

private:
  Value(Type type, int64_t whole) : FType(type) { FData.Whole = whole; }
  Counted* Body() const;
  void Free() noexcept;

  Type FType = Type::Empty;
  union Data {
    int64_t Whole;
    double Number;
    Counted* Body;
    TextBody* Text;
    ArrayBody* Array;
    ObjectBody* Object;
  } FData{0};
};

struct TextBody : Counted {
  TextBody(Memory& memory, Text content);
  ~TextBody() { Owner.Give(Taken); }
  size_t Taken;
  Text Content;
};

struct ArrayBody : Counted {
  using Sizes = std::vector<int32_t>;
  ArrayBody(Memory& memory, Sizes sizes, bool isFixed = false);
  ~ArrayBody() { Owner.Give(Taken); }

  // Null when there is no such element.
  Value* Find(std::span<const int32_t> indexes);
  // Keeps the elements. Only the last dimension can change.
  void Resize(Sizes sizes);

  size_t Taken;
  Sizes Dimensions;  // how many elements each has; empty for `Dim a()`. The first one runs fastest.
  std::vector<Value> Items;
  bool IsFixed;
  int Locks = 0;  // how many calls hold a reference to an element: it must not move
};

struct ObjectBody : Counted {
  ObjectBody(Memory& memory, Ref<TObject> object)
      : Counted(memory), Object(std::move(object)), Script(AsScriptObject(Object)) {}
  ~ObjectBody();  // an object of the script that nobody else holds is terminated
  Ref<TObject> Object;
  Ref<IScriptObject> Script;
};

inline Counted* Value::Body() const { return FType >= Type::Text ? FData.Body : nullptr; }
inline const Text& Value::GetText() const { return FData.Text->Content; }
inline void Value::LockArray(int change) { FData.Array->Locks += change; }

// The days that a date can have: those of the years 100 to 9999.
inline constexpr double FirstDate = -657434, EndOfDates = 2958466;

// Numbers as the language writes and reads them.
Text NumberToText(double value, int precision = 15);
Text DateToText(double value);
std::optional<double> TryNumber(TextView text);

}  // namespace Orvane::VBScript
