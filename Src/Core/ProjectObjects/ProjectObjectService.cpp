#include "Core/ProjectObjects/ProjectObjectService.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Threads.h"

namespace Orvane {

StopSignal* (*StopOfRunningScript)() = []() -> StopSignal* { return nullptr; };

void TPMProjectObjectServiceImpl::Describe(ClassBuilder<TPMProjectObjectServiceImpl>& c) {
  c.Method(u"RegisterObject", &TPMProjectObjectServiceImpl::RegisterObject);
  c.Method(u"UnRegisterObject", &TPMProjectObjectServiceImpl::UnRegisterObject);
  c.Method(u"GetRegisteredObject", &TPMProjectObjectServiceImpl::GetRegisteredObject);
  c.Method(u"IsDuplicateObject", &TPMProjectObjectServiceImpl::IsDuplicateObject);
  c.Method(
      u"AquireProjectObject", +[](TPMProjectObjectServiceImpl& service, const Text& name, const Text& category) {
        return service.AquireProjectObject(name, category, StopOfRunningScript());
      });
  c.Method(u"ReleaseObject", &TPMProjectObjectServiceImpl::ReleaseObject);
}

void TPMProjectObjectServiceImpl::UnRegisterObject(const Ref<TProjectObject>& object) {
  FObjects->DeleteObject(object->GetName(), object->GetCategory());
}

Ref<TProjectObject> TPMProjectObjectServiceImpl::FindObject(TextView name, TextView category) const {
  Ref<TProjectObject> object = FObjects->GetObjectByName(name, category);
  if (object || !FRootProject) return object;
  return FRootProject->GetProjectObjectService()->FindObject(name, category);
}

std::vector<Ref<TProjectObject>> TPMProjectObjectServiceImpl::GetObjectsInSight() const {
  auto objects = FObjects->GetObjects();
  if (FRootProject)
    for (auto& object : FRootProject->GetProjectObjectService()->GetObjectsInSight())
      objects.push_back(std::move(object));
  return objects;
}

bool TPMProjectObjectServiceImpl::IsDuplicateObject(const Text& name, const Text& category) const {
  return FObjects->IsDuplicateObject(name, category);
}

Ref<TProjectObject> TPMProjectObjectServiceImpl::AquireProjectObject(const Text& name, const Text& category,
                                                                     StopSignal* stop) {
  Ref<TProjectObject> object = FObjects->AquireObject(name, category, stop);
  if (object || !FRootProject || (stop && stop->IsStopped())) return object;
  return FRootProject->GetProjectObjectService()->AquireProjectObject(name, category, stop);
}

void TPMProjectObjectServiceImpl::ReleaseObject(const Ref<TProjectObject>& object) {
  FObjects->ReleaseObject(object);
  if (FRootProject) FRootProject->GetProjectObjectService()->ReleaseObject(object);
}

}  // namespace Orvane
