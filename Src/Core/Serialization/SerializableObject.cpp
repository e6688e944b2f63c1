#include "Core/Serialization/SerializableObject.h"

#include <mutex>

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

void TSerializableObject::MakeID() const {
  static std::mutex lock;  // several threads may be the first to ask
  std::lock_guard guard(lock);
  if (FHasId.load(std::memory_order_relaxed)) return;
  FId = NewGUIDString();
  FHasId.store(true, std::memory_order_release);
}

void TSerializableObject::ResetID() {
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<ISerializable>& child) { child->ResetID(); });
}

void TSerializableObject::ResetAllIDs() {
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<ISerializable>& child) { child->ResetAllIDs(); });
}

void TSerializableObject::RestoreID() {
  GetChildren([](const Ref<ISerializable>& child) { child->RestoreID(); });
}

}  // namespace Orvane
