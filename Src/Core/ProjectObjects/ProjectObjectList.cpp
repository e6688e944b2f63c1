#include "Core/ProjectObjects/ProjectObjectList.h"

#include "Runtime/Threads.h"

#include <algorithm>

namespace Orvane {
namespace {

auto NamedObject(TextView name, TextView category) {
  return [=](const Ref<TProjectObject>& object) {
    return SameText(object->GetCategory(), category) && SameText(object->GetName(), name);
  };
}

auto NamesakeOf(const Ref<TProjectObject>& object) {
  return [=](const Ref<TProjectObject>& other) {
    return SameText(other->GetCategory(), object->GetCategory()) && SameText(other->GetName(), object->GetName());
  };
}

}  // namespace

// One thread's use of an object, from taking it until its last release.
struct TPMProjectObjectList::Hold {
  Ref<TProjectObject> Object;
  std::thread::id Thread = std::this_thread::get_id();
  int Depth = 1;
  Event Released{Event::Reset::Manual};
};

void TPMProjectObjectList::Describe(ClassBuilder<TPMProjectObjectList>& c) {
  c.Public(u"Count", &TPMProjectObjectList::GetCount);
  c.Public(u"Get_Count", &TPMProjectObjectList::GetCount);
  c.Method(u"FindObjectByName", &TPMProjectObjectList::FindObjectByName);
  c.Method(u"ProjectObjects", &TPMProjectObjectList::ProjectObjects);
}

void TPMProjectObjectList::AddObject(const Ref<TProjectObject>& object) {
  if (!object) return;
  std::lock_guard lock(FLock);
  if (!FindLocked(NamesakeOf(object))) FObjects.push_back({object});
}

void TPMProjectObjectList::DeleteObject(TextView name, TextView category) {
  Ref<TProjectObject> deleted;  // its end must not come under the lock
  std::lock_guard lock(FLock);
  const auto object = FindLocked(NamedObject(name, category));
  if (object) deleted = EraseLocked(std::ranges::find(FObjects, object, &TListed::Object));
}

// The object leaves the list, and the next of its name comes in sight.
Ref<TProjectObject> TPMProjectObjectList::EraseLocked(TObjects::iterator place) {
  const TListed erased = std::move(*place);
  FObjects.erase(place);
  if (!erased.IsInSight) return erased.Object;
  const auto next = std::ranges::find_if(FObjects, NamesakeOf(erased.Object), &TListed::Object);
  if (next != FObjects.end()) next->IsInSight = true;
  return erased.Object;
}

void TPMProjectObjectList::Clear() {
  TObjects cleared;
  std::lock_guard lock(FLock);
  cleared.swap(FObjects);
}

void TPMProjectObjectList::ResetObjects() {
  TObjects objects;
  {
    std::lock_guard lock(FLock);
    ShowFirstsLocked();
    objects = FObjects;
  }
  for (auto& listed : objects) listed.Object->Reset();
}

// ---- Definitions of one name ----

void TPMProjectObjectList::AddDefinition(const Ref<TProjectObject>& object) {
  std::lock_guard lock(FLock);
  if (std::ranges::find(FObjects, object, &TListed::Object) != FObjects.end()) return;
  const bool isFirst = !FindLocked(NamesakeOf(object));
  FObjects.push_back({object, isFirst});
}

void TPMProjectObjectList::ShowDefinition(const Ref<TProjectObject>& object) {
  std::lock_guard lock(FLock);
  if (std::ranges::find(FObjects, object, &TListed::Object) == FObjects.end()) return;
  const auto isNamesake = NamesakeOf(object);
  for (auto& listed : FObjects)
    if (isNamesake(listed.Object)) listed.IsInSight = listed.Object == object;
}

void TPMProjectObjectList::RemoveDefinition(const Ref<TProjectObject>& object) {
  std::lock_guard lock(FLock);
  const auto found = std::ranges::find(FObjects, object, &TListed::Object);
  if (found != FObjects.end()) EraseLocked(found);
}

void TPMProjectObjectList::ShowFirstsLocked() {
  if (std::ranges::all_of(FObjects, &TListed::IsInSight)) return;
  for (auto& listed : FObjects) listed.IsInSight = false;
  for (auto& [object, isInSight] : FObjects)
    isInSight = !FindLocked(NamesakeOf(object));
}

// ---- Looking up ----

int TPMProjectObjectList::GetCount() const { return int(GetObjects().size()); }

Ref<TProjectObject> TPMProjectObjectList::ProjectObjects(int index) const {
  const auto objects = GetObjects();
  if (size_t(index) >= objects.size()) RaiseNoSuchObject(index);
  return objects[size_t(index)];
}

std::vector<Ref<TProjectObject>> TPMProjectObjectList::GetObjects() const {
  std::lock_guard lock(FLock);
  std::vector<Ref<TProjectObject>> objects;
  for (auto& [object, isInSight] : FObjects)
    if (isInSight) objects.push_back(object);
  return objects;
}

std::vector<Ref<TProjectObject>> TPMProjectObjectList::GetObjects(TextView category) const {
  auto objects = GetObjects();
  std::erase_if(objects, [&](auto& object) { return !SameText(object->GetCategory(), category); });
  return objects;
}

template <class Condition> Ref<TProjectObject> TPMProjectObjectList::FindLocked(Condition matches) const {
  auto found = std::ranges::find_if(
      FObjects, [&](const TListed& listed) { return listed.IsInSight && matches(listed.Object); });
  return found == FObjects.end() ? nullptr : found->Object;
}

Ref<TProjectObject> TPMProjectObjectList::GetObjectByName(TextView name, TextView category) const {
  std::lock_guard lock(FLock);
  return FindLocked(NamedObject(name, category));
}

Ref<TProjectObject> TPMProjectObjectList::FindObjectByName(const Text& name) const {
  std::lock_guard lock(FLock);
  return FindLocked([&](auto& object) { return SameText(object->GetName(), name); });
}

bool TPMProjectObjectList::IsDuplicateObject(TextView name, TextView category) const {
  return !name.empty() && GetObjectByName(name, category);
}

// ---- Objects in use ----

Ref<TProjectObject> TPMProjectObjectList::AquireObject(TextView name, TextView category, StopSignal* stop) {
  return AquireObject(GetObjectByName(name, category), stop);
}

Ref<TProjectObject> TPMProjectObjectList::AquireObject(const Ref<TProjectObject>& object, StopSignal* stop) {
  if (!object) return nullptr;
  StopSignal never;
  while (auto foreign = TakeOrFindHold(object))
    if (!(stop ? *stop : never).WaitUnlessStopped(foreign->Released)) return nullptr;
  return object;
}

// Nothing once the object is ours; else the other thread's hold of it.
std::shared_ptr<TPMProjectObjectList::Hold> TPMProjectObjectList::TakeOrFindHold(
    const Ref<TProjectObject>& object) {
  std::lock_guard lock(FLock);
  auto found = std::ranges::find(FHolds, object, &Hold::Object);
  if (found == FHolds.end()) {
    FHolds.push_back(std::make_shared<Hold>(object));
    return nullptr;
  }
  if ((*found)->Thread != std::this_thread::get_id()) return *found;
  ++(*found)->Depth;
  return nullptr;
}

void TPMProjectObjectList::ReleaseObject(const Ref<TProjectObject>& object) {
  std::shared_ptr<Hold> ended;
  {
    std::lock_guard lock(FLock);
    auto found = std::ranges::find_if(FHolds, [&](auto& hold) {
      return hold->Object == object && hold->Thread == std::this_thread::get_id();
    });
    if (found == FHolds.end() || --(*found)->Depth > 0) return;
    ended = std::move(*found);
    FHolds.erase(found);
  }
  ended->Released.Set();
}

}  // namespace Orvane
