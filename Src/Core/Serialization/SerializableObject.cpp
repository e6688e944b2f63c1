#include "Core/Serialization/SerializableObject.h"

#include <mutex>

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

void TSerializableObject::MakeID() const {
  static std::mutex lock;  // several threads may be the first to ask
  std::lock_guard guard(lock);
  if (FHasId.load(std::memory_order_relaxed)) return;
  FId = NewGUIDString();
  FHasId.store(true, std::memory_order_release);
}

void TSerializableObject::ResetID() {
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetID(); });
}

void TSerializableObject::ResetAllIDs() {
  TSerializableObject::SetObjectID(NewGUIDString());
  GetChildren([](const Ref<TSerializableObject>& child) { child->ResetAllIDs(); });
}

void TSerializableObject::RestoreID() {
  GetChildren([](const Ref<TSerializableObject>& child) { child->RestoreID(); });
}

}  // namespace Orvane
