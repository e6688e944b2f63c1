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
                                           const Ref<TSerializableObject>& root) {
  const ClassInfo* type = TSerializationRegistry::FindClass(name);
  if (!type) {
    const Text typeName = LowerAscii(name);
    ReportClassNotFound(typeName, Concat({u"class : ", typeName, u" not registered"}));
    type = TSerializationRegistry::GetPlaceholder();
  }
  auto object = CreateStoredObject(type ? *type : ClassInfo::Of<TSerializableObject>(), parent, root);
  if (auto named = Cast<ISerializeAs>(object)) named->SetSerializeAs(Text(name));
  return object;
}

bool ShallKeep(const TSerializableObject& object, TextView name) {
  if (TSerializationRegistry::FindClass(name)) return true;
  auto* placeholder = dynamic_cast<const IPlaceholder*>(&object);
  return placeholder && placeholder->IsOfMissingType();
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
