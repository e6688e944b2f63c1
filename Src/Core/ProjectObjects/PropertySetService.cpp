#include "Core/ProjectObjects/PropertySetService.h"

#include "Core/ProjectObjects/ProjectObjectDesignService.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

// ---- TPMPropertySetList ----

void TPMPropertySetList::Describe(ClassBuilder<TPMPropertySetList>& c) {
  c.Public(u"Count", &TPMPropertySetList::GetCount);
  c.Method(u"FindPropertySetByName", &TPMPropertySetList::FindPropertySetByName);
  c.Method(u"PropertySets", &TPMPropertySetList::PropertySets);
}

TPMPropertySetList::TPMPropertySetList(const IProjectObjectList& objects, TextView types) {
  TStrings wanted;
  wanted.SetCommaText(types);
  for (auto& object : objects.GetObjects(cPropertySetObject))
    if (auto set = Cast<IPropertySet>(object); set && (wanted.IsEmpty() || wanted.Contains(set->TypeName()))) Add(set);
}

Ref<IPropertySet> TPMPropertySetList::PropertySets(int index) const {
  if (size_t(index) >= FSets.size()) throw EListError(Concat({u"There is no property set ", IntToText(index)}));
  return FSets[size_t(index)];
}

int TPMPropertySetList::IndexOfName(const Text& name) const {
  auto found = std::ranges::find_if(FSets, [&](auto& set) { return SameText(set->GetName(), name); });
  return found == FSets.end() ? -1 : int(found - FSets.begin());
}

Ref<IPropertySet> TPMPropertySetList::FindPropertySetByName(const Text& name) const {
  int index = IndexOfName(name);
  return index < 0 ? nullptr : FSets[size_t(index)];
}

// ---- TPMPropertySetServiceImpl ----

void TPMPropertySetServiceImpl::Describe(ClassBuilder<TPMPropertySetServiceImpl>& c) {
  c.Method(u"GetPropertySetList", &TPMPropertySetServiceImpl::GetPropertySetList);
  c.Method(u"GetPropertySetByName", &TPMPropertySetServiceImpl::GetPropertySetByName);
  c.Method(u"GetPropertySetIndex", &TPMPropertySetServiceImpl::GetPropertySetIndex);
  c.Method(u"GetPropertySetByIndex", &TPMPropertySetServiceImpl::GetPropertySetByIndex);
}

Ref<IPropertySetList> TPMPropertySetServiceImpl::GetPropertySetList(const Text& types) const {
  return Make<TPMPropertySetList>(*FObjects, types);
}

Ref<IPropertySetList> TPMPropertySetServiceImpl::GetAll() const {
  auto all = GetPropertySetList({});
  if (FRootProject)
    for (auto& object : FRootProject->GetProjectObjectList()->GetObjects(cPropertySetObject))
      if (auto set = Cast<IPropertySet>(object)) all->Add(set);
  return all;
}

Ref<IPropertySet> TPMPropertySetServiceImpl::GetPropertySetByName(const Text& name) const {
  Ref<IProjectObject> object = FObjects->GetObjectByName(name, cPropertySetObject);
  if (!object && FRootProject)
    object = FRootProject->GetProjectObjectService()->GetRegisteredObject(name, Text(cPropertySetObject));
  return Cast<IPropertySet>(object);
}

int TPMPropertySetServiceImpl::GetPropertySetIndex(const Text& name) const { return GetAll()->IndexOfName(name); }

Ref<IPropertySet> TPMPropertySetServiceImpl::GetPropertySetByIndex(int index) const {
  auto all = GetAll();
  return index >= 0 && index < all->GetCount() ? all->PropertySets(index) : nullptr;
}

// ---- TPropertySetDesignService ----

void TPropertySetDesignService::Describe(ClassBuilder<TPropertySetDesignService>& c) {
  c.Method(u"GetPropertySetList", &TPropertySetDesignService::GetPropertySetList);
}

Ref<IPropertySetList> TPropertySetDesignService::GetPropertySetList(const Text& types) const {
  auto designed = PMProjectObjectDesignServices();
  if (!designed) return Make<TPMPropertySetList>();
  return Make<TPMPropertySetList>(*designed->GetObjectList(Text(cPropertySetObject)), types);
}

}  // namespace Orvane
