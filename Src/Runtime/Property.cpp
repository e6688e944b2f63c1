#include "Runtime/Property.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/TypeName.h"

namespace Orvane {
namespace {

template <class V>
constexpr TextView IntegerName() {
  constexpr TextView names[2][4] = {{u"Byte", u"Word", u"Cardinal", u"UInt64"},
                                    {u"ShortInt", u"SmallInt", u"Integer", u"Int64"}};
  return names[std::is_signed_v<V>][sizeof(V) == 1 ? 0 : sizeof(V) == 2 ? 1 : sizeof(V) == 4 ? 2 : 3];
}

const TypeInfo& Named(TypeKind kind, TextView name) { return *new TypeInfo{kind, Text(name)}; }

}  // namespace

// ---- Property ----

TObject& Property::Target(const TObject& object) const {
  auto& whole = const_cast<TObject&>(object);  // the bridges keep the promise of the caller's const
  return FPart ? *FPart->GetValue(whole).ToObject() : whole;
}

bool Property::IsStored(const TObject& object) const {
  return !FNotStored && (!FStoredIf || (Target(object).*FStoredIf)());
}

bool Property::EqualsFresh(const TObject& object) const {
  const TObject* fresh = object.GetClass().Fresh();
  return fresh && FAccess->AreEqual(Target(object), Target(*fresh));
}

bool Property::MustStore(const TObject& object) const {
  if (!FPublished || !FCanWrite || !IsStored(object)) return false;
  switch (Kind()) {
    case TypeKind::String:
    case TypeKind::Class: return !GetText(object).empty() || !EqualsFresh(object);
    default: return !FHasDefault || !EqualsFresh(object);
  }
}

// ---- Types of values ----

template <std::integral V> requires(!std::same_as<V, bool> && !std::same_as<V, char16_t>)
const TypeInfo& ValueType<V>::Info() {
  static const TypeInfo& info = Named(sizeof(V) == 8 ? TypeKind::Int64 : TypeKind::Integer, IntegerName<V>());
  return info;
}

template <std::integral V> requires(!std::same_as<V, bool> && !std::same_as<V, char16_t>)
Text ValueType<V>::ToText(V value) {
  return Variant(value).ToText();
}

template <std::integral V> requires(!std::same_as<V, bool> && !std::same_as<V, char16_t>)
bool ValueType<V>::FromText(TextView text, V& value) {
  int64_t number = TryInt(text).value_or(0);
  value = int64_t(V(number)) == number ? V(number) : V(0);
  return true;
}

template <std::integral V> requires(!std::same_as<V, bool> && !std::same_as<V, char16_t>)
V ValueType<V>::FromVariant(const Variant& value) {
  const int64_t number = value.ToInt();
  // Some languages have no unsigned numbers: -1 is the greatest one there.
  if (int64_t(V(number)) == number || int64_t(std::make_signed_t<V>(number)) == number) return V(number);
  throw EConvertError(Concat({IntToText(number), u" is too large for a number of type ", IntegerName<V>()}));
}

template struct ValueType<int8_t>;
template struct ValueType<uint8_t>;
template struct ValueType<int16_t>;
template struct ValueType<uint16_t>;
template struct ValueType<int32_t>;
template struct ValueType<uint32_t>;
template struct ValueType<int64_t>;
template struct ValueType<uint64_t>;

const TypeInfo& ValueType<char16_t>::Info() {
  static const TypeInfo& info = Named(TypeKind::Char, u"Char");
  return info;
}
char16_t ValueType<char16_t>::FromVariant(const Variant& value) {
  Text text = value.ToText();
  return text.empty() ? u'\0' : text[0];
}

const TypeInfo& ValueType<double>::Info() {
  static const TypeInfo& info = Named(TypeKind::Float, u"Double");
  return info;
}
Text ValueType<double>::ToText(double value) { return DoubleToText(value); }
bool ValueType<double>::FromText(TextView text, double& value) {
  value = SameText(text, u"NAN") || SameText(text, u"INF") ? 0 : TextToDouble(text);
  return true;
}

const TypeInfo& ValueType<TDateTime>::Info() {
  static const TypeInfo& info = Named(TypeKind::Float, u"TDateTime");
  return info;
}

const TypeInfo& ValueType<Variant>::Info() {
  static const TypeInfo& info = Named(TypeKind::Variant, u"Variant");
  return info;
}

Text DeclaredName(const std::type_info& type) { return type == typeid(Text) ? u"string" : TypeName(type); }

std::optional<int> TextToMember(const EnumInfo& members, TextView text) {
  if (&members != &EnumInfo::Of<bool>()) return members.Find(text);
  auto value = TryBool(text);
  return value ? std::optional<int>(*value) : std::nullopt;
}

Text ObjectToText(const TObject* object) {
  auto* strings = dynamic_cast<const TStrings*>(object);
  return strings ? strings->GetText() : Text();
}

void TextToObject(TObject* object, TextView text) {
  if (auto* strings = dynamic_cast<TStrings*>(object)) strings->SetText(text);
}

void RaiseWrongObject(const Text& type) { throw EVariantError(Concat({u"The object is not a ", type})); }

}  // namespace Orvane
