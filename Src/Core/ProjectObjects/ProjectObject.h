#pragma once

#include "Core/ProjectObjects/Forward.h"
#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

// What actions and scripts of a project find by name: a property set, a file set, a list, an XML document.
// Names and categories compare ignoring case.
class TProjectObject : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TProjectObject>& c);

  virtual Text GetCategory() const = 0;  // such as "FileSetObject"
  const Text& GetName() const { return FName; }
  void SetName(const Text& name) { FName = name; }
  virtual void Reset() {}  // to where a run begins

private:
  Text FName;
};

[[noreturn]] void RaiseNoSuchObject(int index);  // EListError, for lists of them

}  // namespace Orvane
