#pragma once

#include "Core/ProjectObjects/ProjectObjectList.h"

namespace Orvane {

// A project, as the services over its objects see it.
class IProjectObjectsOwner {
public:
  virtual ~IProjectObjectsOwner() = default;
  virtual Ref<TPMProjectObjectServiceImpl> GetProjectObjectService() const = 0;
  virtual Ref<TPMProjectObjectList> GetProjectObjectList() const = 0;
  virtual Ref<TPMPropertySetServiceImpl> GetPropertySetService() const = 0;
  virtual Ref<TPMFileSetServiceImpl> GetFileSetService() const = 0;
};

// What ends the waits of the script that runs on this thread; the scripting assigns it.
extern StopSignal* (*StopOfRunningScript)();

// How actions and scripts reach the objects of their project. A run that has objects of its own sees them in
// front of those of its root project, which it never changes.
class TPMProjectObjectServiceImpl : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMProjectObjectServiceImpl>& c);

  explicit TPMProjectObjectServiceImpl(Ref<TPMProjectObjectList> objects,
                                       Ref<IProjectObjectsOwner> rootProject = {})
      : FObjects(std::move(objects)), FRootProject(std::move(rootProject)) {}

  void RegisterObject(const Ref<TProjectObject>& object) { FObjects->AddObject(object); }
  void UnRegisterObject(const Ref<TProjectObject>& object);
  bool IsOfRun() const { return bool(FRootProject); }  // which has copies of actions, and their objects
  const Ref<TPMProjectObjectList>& GetOwnObjects() const { return FObjects; }
  Ref<TProjectObject> GetRegisteredObject(const Text& name, const Text& category) const {
    return FindObject(name, category);
  }
  Ref<TProjectObject> FindObject(TextView name, TextView category) const;  // null where there is none
  std::vector<Ref<TProjectObject>> GetObjectsInSight() const;
  bool IsDuplicateObject(const Text& name, const Text& category) const;  // among the run's own

  // Takes the object for this thread alone, until it is released; see TPMProjectObjectList.
  Ref<TProjectObject> AquireProjectObject(const Text& name, const Text& category, StopSignal* stop = nullptr);
  void ReleaseObject(const Ref<TProjectObject>& object);

private:
  const Ref<TPMProjectObjectList> FObjects;
  const Ref<IProjectObjectsOwner> FRootProject;
};

}  // namespace Orvane
