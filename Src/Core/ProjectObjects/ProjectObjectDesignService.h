#pragma once

#include "Core/ProjectObjects/ProjectObjectService.h"

namespace Orvane {

// Shows the objects of the project that is being edited. The designer makes one and puts it in its place.
class TPMProjectObjectDesignServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMProjectObjectDesignServiceImpl>& c);

  void SetProject(Ref<IProjectObjectsOwner> project) { FProject = std::move(project); }
  Ref<TPMProjectObjectList> GetObjectList(const Text& category) const;  // a list of its own
  Ref<TProjectObject> GetRegisteredObject(const Text& name, const Text& category) const;

private:
  Ref<IProjectObjectsOwner> FProject;
};

Ref<TPMProjectObjectDesignServiceImpl> PMProjectObjectDesignServices();  // nothing outside the designer
void SetPMProjectObjectDesignServices(Ref<TPMProjectObjectDesignServiceImpl> service);

}  // namespace Orvane
