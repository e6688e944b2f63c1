#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

void TSerializableObject::Describe(ClassBuilder<TSerializableObject>& c) {
  c.StoredAs(u"tserializableobject");
}

void TSerializableObject::CreateEx(const Ref<ISerializable>&, TextView originalClass) {
  FOriginalClass = originalClass;
}

void TSerializableObject::SetTreeRoot(const Ref<ISerializable>& root) {
  SetRootObject(root);
  GetChildren([&](const Ref<ISerializable>& child) { child->SetTreeRoot(root); });
}

void TSerializableObject::ResetID() {
  FId = NewGUIDString();
  GetChildren([](const Ref<ISerializable>& child) { child->ResetID(); });
}

void TSerializableObject::ResetAllIDs() {
  FId = NewGUIDString();
  GetChildren([](const Ref<ISerializable>& child) { child->ResetAllIDs(); });
}

void TSerializableObject::RestoreID() {
  GetChildren([](const Ref<ISerializable>& child) { child->RestoreID(); });
}

}  // namespace Orvane
