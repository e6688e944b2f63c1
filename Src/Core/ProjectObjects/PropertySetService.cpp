/*
 * Gives access to the property sets among a project's objects, by name, by index or as a list. The
 * service works on two sources: GetPropertySetList reads only the project's own objects, while the
 * other lookups go through the object service and so see the root project's sets as well. The
 * design service does the same for the project being edited and has nothing to list while there
 * are no design services.
 */
#include "Core/ProjectObjects/PropertySetService.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void TPMPropertySetList::Describe(ClassBuilder<TPMPropertySetList>& c) {
  c.Public(u"Count", &TPMPropertySetList::GetCount);
  c.Method(u"FindPropertySetByName", &TPMPropertySetList::FindByName);
  c.Method(u"PropertySets", &TPMPropertySetList::GetItem);
}

// ---- TPMPropertySetServiceImpl ----

void TPMPropertySetServiceImpl::Describe(ClassBuilder<TPMPropertySetServiceImpl>& c) {
  c.Method(u"GetPropertySetList", &TPMPropertySetServiceImpl::GetPropertySetList);
  c.Method(u"GetPropertySetByName", &TPMPropertySetServiceImpl::GetPropertySetByName);
  c.Method(u"GetPropertySetIndex", &TPMPropertySetServiceImpl::GetPropertySetIndex);
  c.Method(u"GetPropertySetByIndex", &TPMPropertySetServiceImpl::GetPropertySetByIndex);
}

Ref<TPMPropertySetList> TPMPropertySetServiceImpl::GetPropertySetList(const Text& types) const {
  return Make<TPMPropertySetList>(FOwnObjects->GetObjects(cPropertySetObject), types);
}

// Builds a new list on each call, so an index holds only as long as the objects in sight stay the
// same.
Ref<TPMPropertySetList> TPMPropertySetServiceImpl::GetAll() const {
  return Make<TPMPropertySetList>(FObjects->GetObjectsInSight(), TextView());
}

Ref<TPMPropertySetObject> TPMPropertySetServiceImpl::GetPropertySetByName(const Text& name) const {
  return Cast<TPMPropertySetObject>(FObjects->FindObject(name, cPropertySetObject));
}

// Counts in the list of GetAll, as GetPropertySetByIndex does; an index into the result of
// GetPropertySetList may mean another set.
int TPMPropertySetServiceImpl::GetPropertySetIndex(const Text& name) const {
  return GetAll()->IndexOfName(name);
}

Ref<TPMPropertySetObject> TPMPropertySetServiceImpl::GetPropertySetByIndex(int index) const {
  auto all = GetAll();
  // With three sets, 0 to 2 are valid. Anything else gives null, including the -1 that
  // GetPropertySetIndex returns for an unknown name.
  return index >= 0 && index < all->GetCount() ? all->GetItem(index) : nullptr;
}

// ---- TPropertySetDesignService ----

void TPropertySetDesignService::Describe(ClassBuilder<TPropertySetDesignService>& c) {
  c.Method(u"GetPropertySetList", &TPropertySetDesignService::GetPropertySetList);
}

Ref<TPMPropertySetList> TPropertySetDesignService::GetPropertySetList(const Text& types) const {
  auto designed = PMProjectObjectDesignServices();
  // An empty list instead of null, so callers can go through the result without a check.
  if (!designed) return Make<TPMPropertySetList>();
  return Make<TPMPropertySetList>(designed->GetObjectList(Text(cPropertySetObject))->GetObjects(), types);
}

Ref<TPropertySetDesignService> PropertySetDesignService() {
  return TCoreIoC::Resolve<TPropertySetDesignService>();
}

}  // namespace Orvane
