#include "Runtime/Object.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Threads.h"
#include "Runtime/TypeName.h"

#include <cstdio>
#include <cstdlib>

namespace Orvane {

RefBlock::~RefBlock() { delete FMonitor.load(std::memory_order_relaxed); }

bool RefBlock::TryAddRef() {
  int32_t count = FCount.load(std::memory_order_relaxed);
  while (count > 0)
    if (FCount.compare_exchange_weak(count, count + 1, std::memory_order_acq_rel)) return true;
  return false;
}

void RefBlock::DestroyObject() noexcept {
  FCount.fetch_or(Destroying, std::memory_order_acq_rel);
  FObject->BeforeDestruction();
  delete FObject;
}

TObject::~TObject() {
  // An object that its last reference didn't end is a member of another object, or its constructor has
  // failed. A reference that is left now would be used after the end: better to stop here, where the fault
  // can be seen.
  int32_t count = FBlock->FCount.exchange(RefBlock::Destroying, std::memory_order_acq_rel);
  if ((count & ~RefBlock::Destroying) > 1) {
    std::fprintf(stderr, "An object was destroyed while references to it are left.\n");
    std::abort();
  }
  FBlock->ReleaseWeak();
}

Ref<TObject> TObject::Delegate() const { return nullptr; }

Monitor& TObject::GetMonitor() const {
  Monitor* monitor = FBlock->FMonitor.load(std::memory_order_acquire);
  if (monitor) return *monitor;
  auto* made = new Monitor;
  if (FBlock->FMonitor.compare_exchange_strong(monitor, made, std::memory_order_acq_rel)) return *made;
  delete made;  // another thread was quicker
  return *monitor;
}

const ClassInfo& TObject::GetClass() const {
  const ClassInfo* known = FClass.load(std::memory_order_acquire);
  if (!known) {
    known = &ClassInfo::Of(typeid(*this));
    FClass.store(known, std::memory_order_release);
  }
  return *known;
}

void RaiseNullReference(const std::type_info& type) {
  throw EInvalidPointer(u"Access through an empty reference to a " + TypeName(type));
}

RefBlock* Detail::BlockOf(const TObject* object) {
  if (!object) throw EInvalidPointer(u"Only objects can be referenced");
  return object->Block();
}

void Destroy(Ref<TObject>&& object) {
  if (object && object->GetRefCount() > 1) throw EInvalidPointer(u"Invalid pointer operation");
  object = nullptr;
}

}  // namespace Orvane
