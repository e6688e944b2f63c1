#include "Core/Project/StoredObjects.h"

#include "Core/Serialization/SerializationRegistry.h"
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

Ref<TSerializableObject> CreateNamedObject(TextView name, const Ref<TSerializableObject>& parent,
                                           const Ref<TStoredProject>& project, TextView place) {
  const ClassInfo* type = TSerializationRegistry::FindClass(name);
  if (!type) {
    const Text typeName = LowerAscii(name);
    ReportClassNotFound(typeName, Concat({place, u"class : ", typeName, u" not registered"}));
    type = TSerializationRegistry::GetPlaceholder();
  }
  auto object = CreateStoredObject(type ? *type : ClassInfo::Of<TSerializableObject>(), parent, project);
  if (auto named = Cast<ISerializeAs>(object)) named->SetSerializeAs(Text(name));
  return object;
}

void AddReadObject(TSerializableObject& parent, const Ref<TSerializableObject>& object, TextView name,
                   TStoredProject& project) {
  const bool isKnown = TSerializationRegistry::FindClass(name) != nullptr;
  if (!isKnown && !Cast<IPlaceholder>(object)) return;
  parent.AddChildObject(object);
  if (isKnown) return;
  bool isAdopted = false;
  parent.GetChildren([&](const Ref<TSerializableObject>& child) { isAdopted |= child == object; });
  if (!isAdopted) project.KeepUnusedObject(&parent, object);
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
