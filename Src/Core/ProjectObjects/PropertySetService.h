/*
 * Declares the list of property sets and the two services that hand it out, one for a project or
 * run and one for the project being edited. Both services build their lists from objects kept
 * elsewhere and store no sets themselves.
 */
#pragma once

#include "Core/ProjectObjects/ObjectsOfKind.h"
#include "Core/ProjectObjects/ProjectObjectService.h"
#include "Core/ProjectObjects/PropertySet.h"

namespace Orvane {

class TPMPropertySetList : public TObjectsOfKind<TPMPropertySetObject> {
public:
  static void Describe(ClassBuilder<TPMPropertySetList>& c);
  using TObjectsOfKind::TObjectsOfKind;

protected:
  // Has to match the name under which Describe publishes GetItem.
  TextView GetDefaultMember() const override { return u"PropertySets"; }
};

// The property sets of a project.
class TPMPropertySetServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMPropertySetServiceImpl>& c);

  // For a run, the first argument holds the objects of the run alone, while the second also
  // reaches its root project.
  TPMPropertySetServiceImpl(Ref<TPMProjectObjectList> ownObjects, Ref<TPMProjectObjectServiceImpl> objects)
      : FOwnObjects(std::move(ownObjects)), FObjects(std::move(objects)) {}

  Ref<TPMPropertySetList> GetPropertySetList(const Text& types) const;  // without those of the root project
  Ref<TPMPropertySetObject> GetPropertySetByName(const Text& name) const;
  int GetPropertySetIndex(const Text& name) const;  // -1: there is none
  Ref<TPMPropertySetObject> GetPropertySetByIndex(int index) const;

private:
  // The sets in sight, which give the indexes their meaning.
  Ref<TPMPropertySetList> GetAll() const;

  // Read only by GetPropertySetList.
  const Ref<TPMProjectObjectList> FOwnObjects;
  const Ref<TPMProjectObjectServiceImpl> FObjects;
};

// The property sets of the project that is being edited.
class TPropertySetDesignService : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPropertySetDesignService>& c);
  Ref<TPMPropertySetList> GetPropertySetList(const Text& types) const;
};

// Resolved from the container, so RegisterProjectObjectTypes must have run before.
Ref<TPropertySetDesignService> PropertySetDesignService();

}  // namespace Orvane
