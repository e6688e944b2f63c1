#include "PythonObjects.h"

#include "Core/Scripting/Interpreter.h"
#include "Runtime/Exceptions.h"

#include <algorithm>

namespace Orvane::Python {
namespace {

// An object of the host, or one of its members that a call or an index follows.
struct HostObject {
  PyObject_HEAD
  Ref<TObject> Whole;
  Ref<IScriptObject> Members;
  int Member;

  bool IsMember() const { return Member != IScriptObject::UnknownName; }
  Variant Value() const { return IsMember() ? Members->Invoke(Member, {}) : Variant(Whole); }
  int FindDefault() const {
    const int member = IsMember() ? Member : Members ? Members->GetIDOfName({}) : IScriptObject::UnknownName;
    if (member == IScriptObject::UnknownName)
      throw EArgumentException(u"The object is neither a function nor a list");
    return member;
  }
  // The number of items in a list; -1 for any other object. A list gives its items by number, and has a
  // Count.
  int64_t CountItems() const {
    constexpr int none = IScriptObject::UnknownName;
    const bool hasItems = IsMember() ? Members->KindOf(Member) == ScriptMember::Indexed
                                     : Members && Members->GetIDOfName({}) != none;
    const int count = hasItems ? Members->GetIDOfName(u"Count") : none;
    return count == none ? -1 : Members->Invoke(count, {}).ToInt();
  }
};

PyTypeObject* HostObjectType = nullptr;
HostObject& HostOf(PyObject* self) { return *reinterpret_cast<HostObject*>(self); }

Object NewObject(const Ref<TObject>& whole, const Ref<IScriptObject>& members, int member) {
  Object object = Object::Checked(HostObjectType->tp_alloc(HostObjectType, 0));
  HostObject& host = HostOf(object.Get());
  new (&host.Whole) Ref<TObject>(whole);
  new (&host.Members) Ref<IScriptObject>(members);
  host.Member = member;
  return object;
}

// Calls the engine for Python. Where something goes wrong, Python wants null and a raised exception.
template <class Work> PyObject* Answer(Work work) {
  try {
    PublishGlobals();
    return work().Release();
  } catch (const PythonError&) {
  } catch (const std::exception& error) {
    SetError(error);
  }
  return nullptr;
}

void Delete(PyObject* self) {
  HostObject& host = HostOf(self);
  auto whole = std::move(host.Whole);
  auto members = std::move(host.Members);
  host.Whole.~Ref();
  host.Members.~Ref();
  PyTypeObject* type = Py_TYPE(self);
  type->tp_free(self);
  Py_DECREF(type);
}

Object ReadValue(IScriptObject& members, int member) {
  WrittenTexts* texts = TextsOfScript();
  if (texts && texts->AreAny()) {
    const uint64_t change = CallHost([&] { return members.ChangeOfText(member); });
    if (Object known = texts->Find(change)) return known;
  }
  return FromVariant(CallHost([&] { return members.Invoke(member, {}); }));
}

// What the value has behind a text with which it begins.
std::optional<Text> Behind(const Object& start, PyObject* value) {
  if (!start || PyUnicode_Tailmatch(value, start.Get(), 0, PY_SSIZE_T_MAX, -1) != 1) return std::nullopt;
  const Py_ssize_t length = PyUnicode_GET_LENGTH(start.Get());
  return ToText(Object::Checked(PyUnicode_Substring(value, length, PyUnicode_GET_LENGTH(value))).Get());
}

void WriteValue(IScriptObject& members, int member, PyObject* value) {
  constexpr Py_ssize_t longText = 4096;
  const bool isLong = value && PyUnicode_CheckExact(value) && PyUnicode_GET_LENGTH(value) >= longText;
  WrittenTexts* texts = isLong ? TextsOfScript() : nullptr;
  const uint64_t before = texts ? CallHost([&] { return members.ChangeOfText(member); }) : 0;
  const std::optional<Text> more = before ? Behind(texts->Find(before), value) : std::nullopt;
  if (!more || !CallHost([&] { return members.TryAppend(member, *more, SIZE_MAX); })) {
    const Variant given = value ? ToVariant(value) : Variant();
    CallHost([&] { members.Put(member, given); });
  }
  // Somebody else may have changed the text meanwhile.
  if (before && CallHost([&] { return members.ChangeOfText(member); }) == before + 1)
    texts->Keep(before, Object::Shared(value));
}

PyObject* GetAttribute(PyObject* self, PyObject* name) {
  return Answer([&] {
    const Text text = ToText(name);
    HostObject& host = HostOf(self);
    if (text.starts_with(u"__")) return Object::Checked(PyObject_GenericGetAttr(self, name));
    if (host.IsMember())
      return Object::Checked(PyObject_GetAttr(FromVariant(CallHost([&] { return host.Value(); })).Get(), name));
    const int member =
        CallHost([&] { return host.Members ? host.Members->GetIDOfName(text) : IScriptObject::UnknownName; });
    if (member == IScriptObject::UnknownName) {
      PyErr_SetObject(PyExc_AttributeError, name);
      throw PythonError();
    }
    if (host.Members->KindOf(member) != ScriptMember::Value) return NewObject(host.Whole, host.Members, member);
    return ReadValue(*host.Members, member);
  });
}

int SetAttribute(PyObject* self, PyObject* name, PyObject* value) {
  const Object done(Answer([&] {
    const Text text = ToText(name);
    HostObject& host = HostOf(self);
    if (host.IsMember()) {
      const Object target = FromVariant(CallHost([&] { return host.Value(); }));
      if (PyObject_SetAttr(target.Get(), name, value) != 0) throw PythonError();
      return Object::Shared(Py_None);
    }
    const int member =
        CallHost([&] { return host.Members ? host.Members->GetIDOfName(text) : IScriptObject::UnknownName; });
    if (member == IScriptObject::UnknownName) throw EArgumentException(u"The object has no member " + text);
    WriteValue(*host.Members, member, value);
    return Object::Shared(Py_None);
  }));
  return done ? 0 : -1;
}

PyObject* Call(PyObject* self, PyObject* arguments, PyObject*) {
  return Answer([&] {
    std::vector<Variant> values;
    for (Py_ssize_t i = 0; i < PyTuple_GET_SIZE(arguments); i++)
      values.push_back(ToVariant(PyTuple_GET_ITEM(arguments, i)));
    HostObject& host = HostOf(self);
    return FromVariant(CallHost([&] { return host.Members->Invoke(host.FindDefault(), values); }));
  });
}

PyObject* GetItem(PyObject* self, PyObject* index) {
  return Answer([&] {
    const Variant at = ToVariant(index);
    HostObject& host = HostOf(self);
    return FromVariant(CallHost([&] { return host.Members->Invoke(host.FindDefault(), {{at}}); }));
  });
}

int SetItem(PyObject* self, PyObject* index, PyObject* value) {
  const Object done(Answer([&] {
    const Variant at = ToVariant(index), given = value ? ToVariant(value) : Variant();
    HostObject& host = HostOf(self);
    CallHost([&] { host.Members->Put(host.FindDefault(), given, {{at}}); });
    return Object::Shared(Py_None);
  }));
  return done ? 0 : -1;
}

int64_t CountItems(PyObject* self) {
  const int64_t count = CallHost([&] { return HostOf(self).CountItems(); });
  if (count < 0) throw EArgumentException(u"The object is no list");
  return count;
}

Py_ssize_t GetLength(PyObject* self) {
  int64_t count = -1;
  const Object done(Answer([&] { return count = CountItems(self), Object::Shared(Py_None); }));
  return Py_ssize_t(count);
}

// As in Python, an empty list is false, and any other object is true.
int IsTrue(PyObject* self) {
  int isTrue = -1;
  const Object done(Answer([&] {
    isTrue = CallHost([&] { return HostOf(self).CountItems(); }) != 0;
    return Object::Shared(Py_None);
  }));
  return isTrue;
}

PyObject* GetIterator(PyObject* self) {
  return Answer([&] {
    HostObject& host = HostOf(self);
    const Object items = Object::Checked(PyList_New(0));
    for (int64_t i = 0, count = CountItems(self); i < count; i++) {
      const Object item =
          FromVariant(CallHost([&] { return host.Members->Invoke(host.FindDefault(), {{i}}); }));
      if (PyList_Append(items.Get(), item.Get()) != 0) throw PythonError();
    }
    return Object::Checked(PyObject_GetIter(items.Get()));
  });
}

}  // namespace

Object WrittenTexts::Find(uint64_t change) const {
  const auto known = std::ranges::find(FTexts, change, &Known::Change);
  return change && known != FTexts.end() ? Object::Shared(known->Text.Get()) : Object();
}

void WrittenTexts::Keep(uint64_t before, Object text) {
  auto known = std::ranges::find(FTexts, before, &Known::Change);
  if (known == FTexts.end()) known = FTexts.begin() + ptrdiff_t(FOldest++ % FTexts.size());
  *known = {before + 1, std::move(text)};
}

void SetError(const std::exception& error) {
  auto ours = dynamic_cast<const Exception*>(&error);
  const Text message = ours ? Concat({ours->ClassName(), u": ", ours->Message()}) : MessageOf(error);
  PyErr_SetString(PyExc_RuntimeError, ToUtf8(message).c_str());
}

void PrepareHostObjects() {
  static PyType_Slot slots[] = {{Py_tp_dealloc, reinterpret_cast<void*>(Delete)},
                                {Py_tp_getattro, reinterpret_cast<void*>(GetAttribute)},
                                {Py_tp_setattro, reinterpret_cast<void*>(SetAttribute)},
                                {Py_tp_call, reinterpret_cast<void*>(Call)},
                                {Py_mp_subscript, reinterpret_cast<void*>(GetItem)},
                                {Py_mp_ass_subscript, reinterpret_cast<void*>(SetItem)},
                                {Py_mp_length, reinterpret_cast<void*>(GetLength)},
                                {Py_nb_bool, reinterpret_cast<void*>(IsTrue)},
                                {Py_tp_iter, reinterpret_cast<void*>(GetIterator)},
                                {0, nullptr}};
  static PyType_Spec specification = {"orvane.HostObject", sizeof(HostObject), 0,
                                      Py_TPFLAGS_DEFAULT | Py_TPFLAGS_DISALLOW_INSTANTIATION, slots};
  HostObjectType = reinterpret_cast<PyTypeObject*>(Object::Checked(PyType_FromSpec(&specification)).Release());
}

Object NewHostObject(const Ref<TObject>& whole, const Ref<IScriptObject>& members) {
  return NewObject(whole, members, IScriptObject::UnknownName);
}

bool IsHostObject(PyObject* value) { return Py_TYPE(value) == HostObjectType; }

bool TakesValue(PyObject* hostObject, TextView member) {
  return CallHost([&] {
    IScriptObject& members = *HostOf(hostObject).Members;
    const int id = members.GetIDOfName(member);
    return id != IScriptObject::UnknownName && !members.IsFixed(id);
  });
}

Variant ValueOfHostObject(PyObject* value) {
  return CallHost([&] { return HostOf(value).Value(); });
}

}  // namespace Orvane::Python
