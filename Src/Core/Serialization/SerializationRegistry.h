#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Runtime/Exceptions.h"

namespace Orvane {

// An object that chooses the name it is stored under itself, since its type is data.
class ISerializeAs {
public:
  virtual ~ISerializeAs() = default;
  virtual Text GetSerializeAs() const = 0;
};

// An object that keeps what a file holds of a type that isn't known.
class IPlaceholder : public ISerializeAs {
public:
  virtual bool IsOfMissingType() const = 0;
};

// The classes that files may name. An object is stored under a short name, such as "fileset", and made again
// from the class that the name leads to. Names are found ignoring case.
//
// Registration belongs to the start of the engine and of its packages; later, any thread may look things up.
class TSerializationRegistry {
public:
  // Converts the text of a property whose type has changed since the file was written.
  using TTypeConvertor = Text (*)(const Text& value);

  // The class is stored under the name given here, or else under that of its description. With neither it
  // can't be stored, and only its former class names are noted. Of two classes with one name, the first is
  // what readers make.
  template <std::derived_from<TSerializableObject> T> static void RegisterClass(TextView serializeName = {}) {
    Register(ClassInfo::Of<T>(), serializeName, std::derived_from<T, ISerializeAs>);
  }
  static void RegisterClass(const ClassInfo& type, TextView serializeName = {}) {
    Register(type, serializeName, false);
  }
  template <class... T> static void RegisterClasses() { (RegisterClass<T>(), ...); }
  // One class for many stored names: readers get the `id` with it, which says what the objects are to be.
  template <std::derived_from<TSerializableObject> T>
  static void RegisterProxy(TextView serializeName, TextView id) {
    AddProxy(ClassInfo::Of<T>(), serializeName, id);
  }
  // What readers make of a name that leads to no class, if the host lets them go on.
  template <std::derived_from<IPlaceholder> T> static void RegisterPlaceholder() {
    SetPlaceholder(ClassInfo::Of<T>());
  }
  static const ClassInfo* GetPlaceholder();
  // Another class may take the name then. Of a type that is data, and that goes while the engine runs.
  static void UnregisterName(TextView serializeName);
  template <class T> static void RegisterClassAlias(TextView oldClassName) {
    AddClassAlias(ClassInfo::Of<T>(), oldClassName);
  }
  template <class E> static void RegisterEnumValueAlias(TextView oldName, TextView newName) {
    EnumInfo::Of<E>().AddOldName(oldName, newName);
  }
  static void RegisterTypeConversion(TextView oldTypeName, TextView newTypeName, TTypeConvertor convertor);

  // The name under which present files hold an object of an old file whose class nobody knows. Readers find the
  // class by it as soon as there is one.
  static Text NameOfOldClass(TextView className);

  // These answer null or an empty text for what they don't know.
  static const ClassInfo* FindClass(TextView serializeName);
  static const ClassInfo* FindClass(TextView serializeName, Text& id);
  static const ClassInfo* FindClassByClassName(TextView className);  // former names too
  static Text FindSerializeName(const ClassInfo& type);              // of exactly that class
  static TTypeConvertor GetTypeConvertor(TextView oldTypeName, TextView newTypeName);
  // For an unknown name, these return the name itself.
  static Text GetClassAlias(TextView name);
  static Text GetEnumValueAlias(const EnumInfo& type, TextView oldName) { return type.CurrentName(oldName); }

private:
  static void Register(const ClassInfo& type, TextView serializeName, bool namesItself);
  static void AddProxy(const ClassInfo& type, TextView serializeName, TextView id);
  static void AddClassAlias(const ClassInfo& type, TextView oldClassName);
  static void SetPlaceholder(const ClassInfo& type);
};

// What a file calls an object, and the class of that name: null when there is none.
struct TNamedClass {
  explicit TNamedClass(TextView name) : Name(name), Class(TSerializationRegistry::FindClass(name)) {}
  TextView Name;
  const ClassInfo* Class;
};

// The name an object is stored under; empty when its class has none.
Text GetSerializeName(const TSerializableObject& object);

// Whether the file names a class that isn't known. There are no complaints about what is in such an object.
bool IsOfUnknownClass(const TSerializableObject& object);

class ESerializableClassNotFound : public Exception {
public:
  ESerializableClassNotFound(Text className, Text message)
      : Exception(std::move(message)), FClassTypeName(std::move(className)) {}
  const Text& ClassTypeName() const { return FClassTypeName; }

private:
  Text FClassTypeName;
};

// Assigned by the host, and asked by readers that can't find a class: true raises. After false, and without a
// host that minds, the object stays in its project as it is, but can't run.
using TClassNotFoundProc = std::function<bool(const Text& className)>;
void AssignClassNotFoundProc(TClassNotFoundProc proc);
// What a reader calls then: it raises ESerializableClassNotFound if the host wants that.
void ReportClassNotFound(const Text& className, const Text& message);

}  // namespace Orvane
