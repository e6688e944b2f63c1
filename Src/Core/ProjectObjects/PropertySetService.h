#pragma once

#include "Core/ProjectObjects/ProjectObjectService.h"
#include "Core/ProjectObjects/PropertySet.h"

namespace Orvane {

// Property sets as scripts get them.
class TPMPropertySetList : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMPropertySetList>& c);

  TPMPropertySetList() = default;
  // Those among the objects whose type is one of the names, which stand between commas. No name at all takes every type.
  TPMPropertySetList(const IProjectObjectList& objects, TextView types);

  void Add(const Ref<IPropertySet>& set) { FSets.push_back(set); }
  int GetCount() const { return int(FSets.size()); }
  Ref<IPropertySet> PropertySets(int index) const;  // raises EListError outside the list
  Ref<IPropertySet> FindPropertySetByName(const Text& name) const;
  int IndexOfName(const Text& name) const;  // -1: there is none

private:
  std::vector<Ref<IPropertySet>> FSets;
};

// The property sets of a project. Those of a run come before those of its root project.
class TPMPropertySetServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMPropertySetServiceImpl>& c);

  explicit TPMPropertySetServiceImpl(Ref<IProjectObjectList> objects, Ref<IProjectObjectsOwner> rootProject = {})
      : FObjects(std::move(objects)), FRootProject(std::move(rootProject)) {}

  Ref<IPropertySetList> GetPropertySetList(const Text& types) const;  // without those of the root project
  Ref<IPropertySet> GetPropertySetByName(const Text& name) const;
  int GetPropertySetIndex(const Text& name) const;  // -1: there is none
  Ref<IPropertySet> GetPropertySetByIndex(int index) const;

private:
  Ref<IPropertySetList> GetAll() const;

  const Ref<IProjectObjectList> FObjects;
  const Ref<IProjectObjectsOwner> FRootProject;
};

// The property sets of the project that is being edited.
class TPropertySetDesignService : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPropertySetDesignService>& c);
  Ref<IPropertySetList> GetPropertySetList(const Text& types) const;
};

}  // namespace Orvane
