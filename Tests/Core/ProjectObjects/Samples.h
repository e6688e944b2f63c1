/*
 * Shared helpers for the tests of project objects: a fixture that registers the object types, a
 * small project, and functions that collect names and call members as scripts do.
 */
#pragma once

#include "Core/ProjectObjects/ProjectObjectService.h"
#include "Core/ProjectObjects/RegisterProjectObjectTypes.h"

#include "Support.h"

#include <gmock/gmock.h>

namespace Orvane {

struct ProjectObjects : testing::Test {
  static void SetUpTestSuite() {
    // The static makes registration happen once per process, even if the suite is set up again, as
    // when gtest repeats its tests.
    static const bool registered = (RegisterProjectObjectTypes(), true);
    (void)registered;
  }
};

// A project with nothing but its objects.
struct TSampleProject : TObject, IProjectObjectsOwner {
  Ref<TPMProjectObjectServiceImpl> GetProjectObjectService() const override { return FService; }
  Ref<TPMProjectObjectList> GetProjectObjectList() const override { return FObjects; }
  Ref<TPMPropertySetServiceImpl> GetPropertySetService() const override { return nullptr; }
  Ref<TPMFileSetServiceImpl> GetFileSetService() const override { return nullptr; }
  // Has to stay above FService, whose initializer uses it. Both share this one list, so objects
  // added directly are seen by the service.
  Ref<TPMProjectObjectList> FObjects = Make<TPMProjectObjectList>();
  Ref<TPMProjectObjectServiceImpl> FService = Make<TPMProjectObjectServiceImpl>(FObjects);
};

template <class Objects> std::vector<Text> NamesOf(const Objects& objects) {
  std::vector<Text> names;
  for (auto& object : objects) names.push_back(object->GetName());
  return names;
}

// As a script does it.
template <class T> Variant Call(const Ref<T>& object, TextView name, std::vector<Variant> arguments = {}) {
  return object->Invoke(object->GetIDOfName(name), arguments);
}

}  // namespace Orvane
