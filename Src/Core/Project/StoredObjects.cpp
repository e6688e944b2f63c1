#include "Core/Project/StoredObjects.h"

#include "Runtime/Exceptions.h"
#include "Runtime/Streams.h"

namespace Orvane {

Ref<TSerializableObject> CreateStoredObject(const ClassInfo& type, const Ref<TSerializableObject>& parent,
                                            const Ref<TSerializableObject>& root, TextView originalClass) {
  auto object = Cast<TSerializableObject>(type.Create());
  object->CreateEx(parent, originalClass);
  object->SetObjectStates({TObjectState::osReading});
  object->SetRootObject(root);
  return object;
}

bool WriteIfWhole(TStream& stream, const std::function<Bytes()>& write) {
  Bytes content;
  try {
    content = write();
  } catch (const Exception&) {
    return false;
  }
  stream.WriteAll(content);
  return true;
}

}  // namespace Orvane
