#include "Core/Variables/VariableValue.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Format.h"
#include "Runtime/Numbers.h"
#include "Runtime/ScriptObject.h"

namespace Orvane {
namespace {

// The date objects of scripts count months from 0.
TDateTime DateOfScript(IScriptObject& date) {
  auto part = [&](TextView getter) {
    int id = date.GetIDOfName(getter);
    if (id == IScriptObject::UnknownName) throw EConvertError(u"The object is not a date");
    return int(date.Invoke(id, {}).ToInt());
  };
  return EncodeDateTime({part(u"getFullYear"), part(u"getMonth") + 1, part(u"getDate"), part(u"getHours"),
                         part(u"getMinutes"), part(u"getSeconds"), part(u"getMilliseconds")});
}

TDateTime ToVariableDate(const Variant& value) {
  if (value.Type() == VariantType::Date) return value.ToDateTime();
  if (auto date = value.IsObject() ? Cast<IScriptObject>(value.ToObject()) : nullptr)
    return DateOfScript(*date);
  return TextToDateTime(value.ToText());  // a bare number is no date
}

// Whether an integer has just the text that is made of it: "12", but not "007", "+5" or " 5".
bool IsPlainInteger(TextView text) {
  if (text == u"0") return true;
  if (text.starts_with(u'-')) text.remove_prefix(1);
  return IsDigit(text[0]) && text[0] != u'0';
}

bool IsTextType(TVariableType type) {
  return type == TVariableType::btString || type == TVariableType::btPassword;
}

}  // namespace

Variant CreateDefaultValue(const Text& value) {
  if (StartsText(value, u"0x") || StartsText(value, u"x") || StartsText(value, u"$")) return value;
  if (auto integer = TryInt32(value))
    return IsPlainInteger(value) ? Variant(*integer) : Variant::Written(*integer, Trim(value));
  if (auto number = TryDouble(value)) return Variant::Written(*number, Trim(value));
  if (SameText(value, u"True")) return true;
  if (SameText(value, u"False")) return false;
  return value;
}

Variant CreateDefaultValue(const Text& value, TVariableType type) {
  if (IsTextType(type)) return value;
  return value.empty() ? InitialValue(type) : CreateDefaultValue(value);
}

Variant CreateGivenValue(const Text& value) {
  const Variant given = CreateDefaultValue(value);
  return given.Type() == VariantType::Boolean ? Variant::Written(given, value) : given;
}

Variant InitialValue(TVariableType type) {
  switch (type) {
    case TVariableType::btInteger: return int64_t(0);
    case TVariableType::btDouble: return 0.0;
    case TVariableType::btDateTime: return Now();
    case TVariableType::btBoolean: return false;
    case TVariableType::btVariant:
    case TVariableType::btString:
    case TVariableType::btPassword: break;
  }
  return Text();
}

Variant ConvertValue(const Variant& value, TVariableType type) {
  switch (type) {
    case TVariableType::btVariant: return value;
    case TVariableType::btInteger: return value.ToInt();
    case TVariableType::btDouble: return value.ToDouble();
    case TVariableType::btBoolean: return value.ToBool();
    case TVariableType::btDateTime: return ToVariableDate(value);
    case TVariableType::btString:
    case TVariableType::btPassword: break;
  }
  if (!value.CanConvertToText()) throw EConvertError(u"Cannot convert value to string");
  return value.ToText();
}

Text ValueToText(const Variant& value, TVariableType type, const Text& formatString) {
  switch (type) {
    case TVariableType::btVariant: return value.CanConvertToText() ? value.ToText() : Text();
    case TVariableType::btDateTime: return FormatDateTime(formatString, value.ToDateTime());
    case TVariableType::btString:
    case TVariableType::btInteger:
    case TVariableType::btDouble:
      return formatString.empty() ? value.ToText() : Format(formatString, {value});
    case TVariableType::btBoolean:
    case TVariableType::btPassword: break;
  }
  return value.ToText();
}

}  // namespace Orvane
