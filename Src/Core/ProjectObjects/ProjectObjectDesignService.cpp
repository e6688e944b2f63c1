#include "Core/ProjectObjects/ProjectObjectDesignService.h"

#include "Runtime/ClassInfo.h"
#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

Ref<TPMProjectObjectDesignServiceImpl>& DesignerObjects() {
  static auto& service = *new Ref<TPMProjectObjectDesignServiceImpl>;
  return service;
}

}  // namespace

void TPMProjectObjectDesignServiceImpl::Describe(ClassBuilder<TPMProjectObjectDesignServiceImpl>& c) {
  c.Method(u"GetObjectList", &TPMProjectObjectDesignServiceImpl::GetObjectList);
  c.Method(u"GetRegisteredObject", &TPMProjectObjectDesignServiceImpl::GetRegisteredObject);
}

Ref<TPMProjectObjectList> TPMProjectObjectDesignServiceImpl::GetObjectList(const Text& category) const {
  if (!FProject) throw Exception(u"FProject is nil in TPMProjectObjectDesignServiceImpl.GetObjectList");
  auto list = Make<TPMProjectObjectList>();
  for (auto& object : FProject->GetProjectObjectList()->GetObjects(category)) list->AddObject(object);
  return list;
}

Ref<TProjectObject> TPMProjectObjectDesignServiceImpl::GetRegisteredObject(const Text& name,
                                                                           const Text& category) const {
  return FProject->GetProjectObjectService()->GetRegisteredObject(name, category);
}

Ref<TPMProjectObjectDesignServiceImpl> PMProjectObjectDesignServices() { return DesignerObjects(); }

void SetPMProjectObjectDesignServices(Ref<TPMProjectObjectDesignServiceImpl> service) {
  DesignerObjects() = std::move(service);
}

}  // namespace Orvane
