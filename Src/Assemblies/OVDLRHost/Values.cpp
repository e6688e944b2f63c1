#include "PythonObjects.h"

#include "Runtime/Exceptions.h"

#include <datetime.h>

namespace Orvane::Python {
namespace {

constexpr int MaxNesting = 100;  // of lists

Object FromDate(TDateTime value) {
  if (!PyDateTimeAPI) PyDateTime_IMPORT;
  const DateParts parts = DecodeDateTime(value);
  return Object::Checked(PyDateTime_FromDateAndTime(parts.Year, parts.Month, parts.Day, parts.Hour, parts.Minute,
                                                    parts.Second, parts.Millisecond * 1000));
}

// Of a date, which may have a time.
TDateTime ToDate(PyObject* value) {
  DateParts parts{PyDateTime_GET_YEAR(value), PyDateTime_GET_MONTH(value), PyDateTime_GET_DAY(value)};
  if (PyDateTime_Check(value)) {
    parts.Hour = PyDateTime_DATE_GET_HOUR(value);
    parts.Minute = PyDateTime_DATE_GET_MINUTE(value);
    parts.Second = PyDateTime_DATE_GET_SECOND(value);
    parts.Millisecond = PyDateTime_DATE_GET_MICROSECOND(value) / 1000;
  }
  return EncodeDateTime(parts);
}

Variant ToNumber(PyObject* value) {
  int overflow = 0;
  const long long number = PyLong_AsLongLongAndOverflow(value, &overflow);
  if (overflow) return PyLong_AsDouble(value);
  return number == int32_t(number) ? Variant(int32_t(number)) : Variant(int64_t(number));
}

Variant ToNestedVariant(PyObject* value, int nesting);

Variant ToArray(PyObject* value, int nesting) {
  if (nesting > MaxNesting) throw EArgumentException(u"The list is nested too deeply");
  const Object items = Object::Checked(PySequence_Fast(value, "a list"));
  Variant::Items array;
  for (Py_ssize_t i = 0; i < PySequence_Fast_GET_SIZE(items.Get()); i++)
    array.push_back(ToNestedVariant(PySequence_Fast_GET_ITEM(items.Get(), i), nesting + 1));
  return array;
}

Variant ToNestedVariant(PyObject* value, int nesting) {
  if (!PyDateTimeAPI) PyDateTime_IMPORT;
  if (value == Py_None) return {};
  if (PyBool_Check(value)) return value == Py_True;
  if (PyLong_Check(value)) return ToNumber(value);
  if (PyFloat_Check(value)) return PyFloat_AS_DOUBLE(value);
  if (PyUnicode_Check(value)) return ToText(value);
  if (PyDate_Check(value)) return ToDate(value);
  if (PyList_Check(value) || PyTuple_Check(value)) return ToArray(value, nesting);
  if (IsHostObject(value)) return ValueOfHostObject(value);
  throw EArgumentException(
      Concat({u"A value of the type ", FromUtf8(Py_TYPE(value)->tp_name), u" can't be passed on"}));
}

}  // namespace

Object FromText(TextView text) {
  int order = -1;  // little-endian, as this machine
  return Object::Checked(PyUnicode_DecodeUTF16(reinterpret_cast<const char*>(text.data()),
                                               Py_ssize_t(text.size() * sizeof(char16_t)), "surrogatepass",
                                               &order));
}

Text ToText(PyObject* value) {
  const Object text = Object::Checked(PyObject_Str(value));
  const void* characters = PyUnicode_DATA(text.Get());
  const auto length = size_t(PyUnicode_GET_LENGTH(text.Get()));
  auto copy = [&](auto* from) { return Text(from, from + length); };
  switch (PyUnicode_KIND(text.Get())) {
    case PyUnicode_1BYTE_KIND: return copy(static_cast<const Py_UCS1*>(characters));
    case PyUnicode_2BYTE_KIND: return copy(static_cast<const Py_UCS2*>(characters));
    default: break;
  }
  Text units;
  for (const Py_UCS4 character : std::span(static_cast<const Py_UCS4*>(characters), length))
    AppendCharacter(units, character);
  return units;
}

Object FromVariant(const Variant& value) {
  switch (value.Type()) {
    case VariantType::Empty:
    case VariantType::Null: return Object::Shared(Py_None);
    case VariantType::Boolean: return Object::Shared(value.ToBool() ? Py_True : Py_False);
    case VariantType::Date: return FromDate(value.ToDateTime());
    case VariantType::Object: {
      const Ref<TObject> object = value.ToObject();
      return object ? NewHostObject(object, AsScriptObject(object)) : Object::Shared(Py_None);
    }
    case VariantType::Array: {
      Object list = Object::Checked(PyList_New(0));
      for (const Variant& item : value.ToArray()) PyList_Append(list.Get(), FromVariant(item).Get());
      return list;
    }
    default: break;
  }
  if (value.IsText()) return FromText(value.ToText());
  if (value.IsInteger()) return Object::Checked(PyLong_FromLongLong(value.ToInt()));
  return Object::Checked(PyFloat_FromDouble(value.ToDouble()));
}

Variant ToVariant(PyObject* value) { return ToNestedVariant(value, 0); }

}  // namespace Orvane::Python
