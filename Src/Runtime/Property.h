#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Strings.h"
#include "Runtime/Variant.h"

namespace Orvane {

enum class TypeKind { Integer, Int64, Char, Enumeration, Float, String, Set, Class, Variant };

// What formats need to know of a property's type.
struct TypeInfo {
  TypeKind Kind;
  Text Name;                           // "Integer", "TVariableType", "TStrings": some formats hold it
  const EnumInfo* Members = nullptr;  // of an enumeration or a set
  bool IsOptional = false;            // an argument that scripts may leave out
};

// How one type of value reads and writes itself as text and as a variant. `FromText` returns false, and
// leaves the value alone, for a text that is no such value.
template <class V> struct ValueType;

// The bridge between a property and its object; one class a value type, not one a property.
class PropertyAccess {
public:
  virtual ~PropertyAccess() = default;
  virtual Text GetText(const TObject& object) const = 0;
  virtual void SetText(TObject& object, TextView text) const = 0;
  virtual Variant GetValue(const TObject& object) const = 0;
  virtual void SetValue(TObject& object, const Variant& value) const = 0;
  // Whether both objects have the same text.
  virtual bool AreEqual(const TObject& a, const TObject& b) const { return GetText(a) == GetText(b); }
};

class Property {
public:
  Property(TextView name, const TypeInfo& type, std::shared_ptr<const PropertyAccess> access, bool canWrite)
      : FName(name), FType(&type), FAccess(std::move(access)), FCanWrite(canWrite) {}

  const Text& Name() const { return FName; }
  const TypeInfo& Type() const { return *FType; }
  TypeKind Kind() const { return FType->Kind; }
  bool CanWrite() const { return FCanWrite; }
  bool IsPublished() const { return FPublished; }
  bool IsEncrypted() const { return FEncrypted; }
  const Text& EncryptionKey() const { return FEncryptionKey; }  // empty: the algorithm's default key
  bool IsStoredIfForced() const { return FStoredIfForced; }

  // Values pass through the accessors of the class; what these raise goes through.
  Text GetText(const TObject& object) const { return FAccess->GetText(Target(object)); }
  void SetText(TObject& object, TextView text) const { FAccess->SetText(Target(object), text); }
  Variant GetValue(const TObject& object) const { return FAccess->GetValue(Target(object)); }
  void SetValue(TObject& object, const Variant& value) const { FAccess->SetValue(Target(object), value); }

  // Whether a file must hold the property for this object to come back as it is.
  bool MustStore(const TObject& object) const;
  // What the class's own condition for storing says, whatever the value.
  bool IsStored(const TObject& object) const;
  // Whether a new object has the same value.
  bool EqualsFresh(const TObject& object) const;

private:
  template <class T> friend class ClassBuilder;
  friend class ClassDescriber;
  friend class PropertyBuilder;
  using Condition = bool (TObject::*)() const;

  TObject& Target(const TObject& object) const;

  Text FName, FEncryptionKey;
  const TypeInfo* FType;
  std::shared_ptr<const PropertyAccess> FAccess;
  std::shared_ptr<const PropertyAccess> FPart;  // leads to the owned object that really has the property
  Condition FStoredIf = nullptr;
  bool FCanWrite;
  bool FPublished = true;
  bool FHasDefault = false;
  bool FNotStored = false;
  bool FEncrypted = false;
  bool FStoredIfForced = false;
};

// ---- Types of values ----

template <std::integral V> requires(!std::same_as<V, bool> && !std::same_as<V, char16_t>)
struct ValueType<V> {
  static const TypeInfo& Info();
  static Text ToText(V value);
  static bool FromText(TextView text, V& value);
  static V FromVariant(const Variant& value);  // raises EConvertError for a number that doesn't fit
  static Variant ToVariant(V value) { return value; }
};
// The integers that properties have are compiled once, in Property.cpp.
extern template struct ValueType<int8_t>;
extern template struct ValueType<uint8_t>;
extern template struct ValueType<int16_t>;
extern template struct ValueType<uint16_t>;
extern template struct ValueType<int32_t>;
extern template struct ValueType<uint32_t>;
extern template struct ValueType<int64_t>;
extern template struct ValueType<uint64_t>;

template <> struct ValueType<char16_t> {
  static const TypeInfo& Info();
  static Text ToText(char16_t value) { return Text(1, value); }
  static bool FromText(TextView text, char16_t& value) { return value = text.empty() ? u'\0' : text[0], true; }
  static char16_t FromVariant(const Variant& value);
  static Variant ToVariant(char16_t value) { return ToText(value); }
};

template <> struct ValueType<double> {
  static const TypeInfo& Info();
  static Text ToText(double value);
  static bool FromText(TextView text, double& value);
  static double FromVariant(const Variant& value) { return value.ToDouble(); }
  static Variant ToVariant(double value) { return value; }
};

template <> struct ValueType<TDateTime> {
  static const TypeInfo& Info();
  static Text ToText(TDateTime value) { return ValueType<double>::ToText(value); }
  static bool FromText(TextView text, TDateTime& value) { return ValueType<double>::FromText(text, value.Value); }
  static TDateTime FromVariant(const Variant& value) { return value.ToDateTime(); }
  static Variant ToVariant(TDateTime value) { return value; }
};

template <> struct ValueType<Variant> {
  static const TypeInfo& Info();
  static Text ToText(const Variant& value) { return value.CanConvertToText() ? value.ToText() : Text(); }
  static bool FromText(TextView text, Variant& value) { return value = text, true; }
  static Variant FromVariant(const Variant& value) { return value; }
  static Variant ToVariant(const Variant& value) { return value; }
};

Text DeclaredName(const std::type_info& type);  // "string" for plain text

// Plain text, and any `struct TVariableName : Text`, whose name steers the formats.
template <std::derived_from<Text> V> struct ValueType<V> {
  static const TypeInfo& Info() {
    static const TypeInfo info{TypeKind::String, DeclaredName(typeid(V))};
    return info;
  }
  static Text ToText(const V& value) { return value; }
  static bool FromText(TextView text, V& value) { return value.assign(text), true; }
  static V FromVariant(const Variant& value) {
    V text;
    static_cast<Text&>(text) = value.ToText();
    return text;
  }
  static Variant ToVariant(const V& value) { return static_cast<const Text&>(value); }
};

std::optional<int> TextToMember(const EnumInfo& members, TextView text);  // Booleans take numbers too

template <class V> requires(std::is_enum_v<V> || std::same_as<V, bool>)
struct ValueType<V> {
  static const TypeInfo& Info() {
    static const TypeInfo info{TypeKind::Enumeration, EnumInfo::Of<V>().Name(), &EnumInfo::Of<V>()};
    return info;
  }
  static Text ToText(V value) { return EnumInfo::Of<V>().NameOf(int64_t(value)); }
  static bool FromText(TextView text, V& value) {
    auto member = TextToMember(EnumInfo::Of<V>(), text);
    if (member) value = V(*member);
    return bool(member);
  }
  static V FromVariant(const Variant& value) {
    if constexpr (std::same_as<V, bool>) return value.ToBool();
    else if (V member{}; value.IsText() && FromText(value.ToText(), member)) return member;
    else return V(value.ToInt());
  }
  static Variant ToVariant(V value) {
    if constexpr (std::same_as<V, bool>) return value;
    else return int32_t(value);
  }
};

template <class E> struct ValueType<TSet<E>> {
  static const TypeInfo& Info() {
    static const TypeInfo info{TypeKind::Set, EnumInfo::Of<E>().Name() + u"s", &EnumInfo::Of<E>()};
    return info;
  }
  static Text ToText(TSet<E> value) { return SetToText(EnumInfo::Of<E>(), value.Bits()); }
  static bool FromText(TextView text, TSet<E>& value) {
    return value = TSet<E>::FromBits(TextToSet(EnumInfo::Of<E>(), text)), true;
  }
  static TSet<E> FromVariant(const Variant& value) {
    if (value.IsText()) return TSet<E>::FromBits(TextToSet(EnumInfo::Of<E>(), value.ToText()));
    return TSet<E>::FromBits(uint64_t(value.ToInt()));
  }
  static Variant ToVariant(TSet<E> value) { return value.Bits(); }
};

Text ObjectToText(const TObject* object);                // the text of a string list, nothing for others
void TextToObject(TObject* object, TextView text);      // the other way round
[[noreturn]] void RaiseWrongObject(const Text& type);

template <class T> struct ValueType<Ref<T>> {
  static const TypeInfo& Info() {
    static const TypeInfo info{TypeKind::Class, DeclaredName(typeid(T))};
    return info;
  }
  static Text ToText(const Ref<T>& value) { return ObjectToText(value.Get()); }
  static bool FromText(TextView text, Ref<T>& value) { return TextToObject(value.Get(), text), false; }
  static Ref<T> FromVariant(const Variant& value) {
    Ref<TObject> object = value.ToObject();
    Ref<T> found = Cast<T>(object);
    if (object && !found) RaiseWrongObject(Info().Name);
    return found;
  }
  static Variant ToVariant(const Ref<T>& value) { return value; }
};

// An argument that scripts may leave out, as one of the last or as an empty one.
template <class V> struct ValueType<std::optional<V>> {
  static const TypeInfo& Info() {
    static const TypeInfo info = [] {
      TypeInfo type = ValueType<V>::Info();
      type.IsOptional = true;
      return type;
    }();
    return info;
  }
  static std::optional<V> FromVariant(const Variant& value) {
    return value.IsEmpty() ? std::nullopt : std::optional<V>(ValueType<V>::FromVariant(value));
  }
};

// ---- Bridges ----

// Reads and writes through members of the class, each taken as one of TObject: so all of a type share the code.
template <class V>
class MemberAccess : public PropertyAccess {
public:
  V TObject::*Field = nullptr;
  V (TObject::*Getter)() const = nullptr;
  const V& (TObject::*ReferenceGetter)() const = nullptr;
  void (TObject::*Setter)(V) = nullptr;
  void (TObject::*ReferenceSetter)(const V&) = nullptr;

  Text GetText(const TObject& object) const override { return ValueType<V>::ToText(Read(object)); }
  void SetText(TObject& object, TextView text) const override {
    V value{};
    if constexpr (requires { typename V::element_type; }) value = Read(object);  // an object is filled
    if (ValueType<V>::FromText(text, value)) Write(object, std::move(value));
  }
  Variant GetValue(const TObject& object) const override { return ValueType<V>::ToVariant(Read(object)); }
  void SetValue(TObject& object, const Variant& value) const override {
    Write(object, ValueType<V>::FromVariant(value));
  }
  bool AreEqual(const TObject& a, const TObject& b) const override {
    if constexpr (std::integral<V> || std::is_enum_v<V>) return Read(a) == Read(b);
    else return PropertyAccess::AreEqual(a, b);
  }

private:
  V Read(const TObject& object) const {
    return Field ? object.*Field : Getter ? (object.*Getter)() : V((object.*ReferenceGetter)());
  }
  void Write(TObject& object, V value) const {
    if (Setter) (object.*Setter)(std::move(value));
    else if (ReferenceSetter) (object.*ReferenceSetter)(value);
    else if (Field) object.*Field = std::move(value);
  }
};

// An object that is a member of another, such as a string list: it is filled, never replaced.
template <std::derived_from<TObject> P>
class PartAccess : public PropertyAccess {
public:
  explicit PartAccess(P TObject::*field) : FField(field) {}
  Text GetText(const TObject& object) const override { return ObjectToText(&(object.*FField)); }
  void SetText(TObject& object, TextView text) const override { TextToObject(&(object.*FField), text); }
  Variant GetValue(const TObject& object) const override {
    return Ref<P>(const_cast<P*>(&(object.*FField)), object);
  }
  void SetValue(TObject& object, const Variant& value) const override {
    using Type = ValueType<Ref<P>>;
    if constexpr (requires(P& part) { part.Assign(part); }) (object.*FField).Assign(*Type::FromVariant(value));
    else RaiseWrongObject(Type::Info().Name);
  }

private:
  P TObject::*FField;
};

// For accessors that are made in a loop, or that no member of the class stands for.
template <class V, class Get, class Set>
class FunctionAccess : public PropertyAccess {
public:
  FunctionAccess(Get get, Set set) : FGet(std::move(get)), FSet(std::move(set)) {}
  Text GetText(const TObject& object) const override { return ValueType<V>::ToText(FGet(object)); }
  void SetText(TObject& object, TextView text) const override {
    V value = FGet(object);
    if (ValueType<V>::FromText(text, value)) FSet(object, std::move(value));
  }
  Variant GetValue(const TObject& object) const override { return ValueType<V>::ToVariant(FGet(object)); }
  void SetValue(TObject& object, const Variant& value) const override {
    FSet(object, ValueType<V>::FromVariant(value));
  }

private:
  Get FGet;
  Set FSet;
};

}  // namespace Orvane
