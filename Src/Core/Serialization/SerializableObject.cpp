#include "Core/Serialization/SerializableObject.h"

namespace Orvane {

void TSerializableObject::Describe(ClassBuilder<TSerializableObject>& c) {
  c.StoredAs(u"tserializableobject");
}

void TSerializableObject::CreateEx(const Ref<TSerializableObject>&, TextView originalClass) {
  FOriginalClass = originalClass;
}

void TSerializableObject::SetTreeRoot(const Ref<TSerializableObject>& root) {
  SetRootObject(root);
  GetChildren([&](const Ref<TSerializableObject>& child) { child->SetTreeRoot(root); });
}

void TSerializableObject::ResetID() {
  FId = NewGUIDString();
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetID(); });
}

void TSerializableObject::ResetAllIDs() {
  FId = NewGUIDString();
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetAllIDs(); });
}

void TSerializableObject::RestoreID() {
  GetChildren([](const Ref<TSerializableObject>& child) { child->RestoreID(); });
}

}  // namespace Orvane
