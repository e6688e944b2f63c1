#pragma once

// The interpreter's own header first: it sets what the C library's headers look at.
#define PY_SSIZE_T_CLEAN
#include <Python.h>

#include "Runtime/DispatchWrapper.h"

#include <array>
#include <utility>

namespace Orvane::Python {

// Thrown when Python itself has already raised the error.
struct PythonError {};

// A counted reference to an object of Python's.
class Object {
public:
  Object() = default;
  explicit Object(PyObject* owned) : FObject(owned) {}
  static Object Checked(PyObject* owned) {  // raises for null
    if (!owned) throw PythonError();
    return Object(owned);
  }
  static Object Shared(PyObject* borrowed) { return Object(Py_XNewRef(borrowed)); }
  Object(Object&& other) noexcept : FObject(std::exchange(other.FObject, nullptr)) {}
  Object& operator=(Object&& other) noexcept { return std::swap(FObject, other.FObject), *this; }
  ~Object() { Py_XDECREF(FObject); }
  PyObject* Get() const { return FObject; }
  PyObject* Release() { return std::exchange(FObject, nullptr); }
  explicit operator bool() const { return FObject != nullptr; }

private:
  PyObject* FObject = nullptr;
};

extern const char* const Prelude;  // what is written in Python itself
void PublishGlobals();  // gives the host what functions of the script have written meanwhile

// Only one thread at a time works with Python's objects. Calls out of it let the others go on.
class Turn {
public:
  Turn() : FState(PyGILState_Ensure()) {}
  Turn(const Turn&) = delete;
  ~Turn() { PyGILState_Release(FState); }

private:
  const PyGILState_STATE FState;
};
class Pause {
public:
  Pause() : FThread(PyEval_SaveThread()) {}
  Pause(const Pause&) = delete;
  ~Pause() { PyEval_RestoreThread(FThread); }

private:
  PyThreadState* const FThread;
};

// ---- Memory ----

void CountMemory();  // once, before Python starts
// Limits the memory of this thread's script for as long as this object lives. Beyond the limit, the script
// gets a MemoryError.
class MemoryLimit {
public:
  explicit MemoryLimit(size_t bytes);
  MemoryLimit(const MemoryLimit&) = delete;
  ~MemoryLimit();

private:
  const int64_t FOuterTaken, FOuterLimit;
};

// ---- Values ----

Object FromText(TextView text);
Text ToText(PyObject* value);  // as str() has it
Object FromVariant(const Variant& value);
Variant ToVariant(PyObject* value);  // raises for what the host has no use for

// ---- Objects of the host ----

// The long texts that a script has last written to the host. So `PMVariables.Log += line` needn't take the whole text
// from the host, and give it back.
class WrittenTexts {
public:
  bool AreAny() const { return FOldest > 0; }
  Object Find(uint64_t change) const;       // by the number that the host's text has
  void Keep(uint64_t before, Object text);  // in place of the text that had this number
  void Forget() { *this = {}; }

private:
  struct Known {
    uint64_t Change = 0;
    Object Text;
  };
  std::array<Known, 8> FTexts;
  size_t FOldest = 0;
};
WrittenTexts* TextsOfScript();  // of the one that runs on this thread; nothing outside of scripts

void PrepareHostObjects();  // once
Object NewHostObject(const Ref<TObject>& whole, const Ref<IScriptObject>& members);
bool IsHostObject(PyObject* value);
bool TakesValue(PyObject* hostObject, TextView member);  // whether assignments to the name are for the host
Variant ValueOfHostObject(PyObject* value);

// Calls the host from a function of Python, which gets what is raised as an exception.
template <class Work> auto CallHost(Work work) -> decltype(work()) {
  Pause pause;
  return work();
}
void SetError(const std::exception& error);

}  // namespace Orvane::Python
