#pragma once

#include "Core/Actions/Action.h"
#include "Core/ProjectObjects/ProjectObjectService.h"

namespace Orvane {

// A project object that an action works with, such as a file set. Other threads wait for it as long as this lives,
// or until they are stopped:
//
//   const TProjectObjectInUse<TPMFileSetObject> files(*this, FFileSetName, cFileSetCategory);
//   for (int i = 0; i < files->GetCount(); i++) …
template <class T>
class TProjectObjectInUse {
public:
  // Fails the action when there is no such object, with the complaint if one is given.
  TProjectObjectInUse(const TPMAction& action, const Text& name, TextView category, TextView complaint = {})
      : FService(action.GetProjectObjectService()),
        FObject(Take(action, name, category)),
        FTyped(Cast<T>(FObject)) {
    if (FTyped) return;
    Release();
    action.FailIfStopped();
    if (!complaint.empty()) Fail(complaint);
    Fail(u"There is no ", category, u" named ", name);
  }
  TProjectObjectInUse(const TPMAction& action, const Ref<T>& object)
      : FService(action.GetProjectObjectService()),
        FObject(FService->GetOwnObjects()->AquireObject(object, action.GetStopSignal().get())),
        FTyped(object) {
    if (!FObject) action.FailIfStopped();
  }
  TProjectObjectInUse(const TProjectObjectInUse&) = delete;
  ~TProjectObjectInUse() { Release(); }

  T* operator->() const { return FTyped.Get(); }
  T& operator*() const { return *FTyped; }

private:
  Ref<TProjectObject> Take(const TPMAction& action, const Text& name, TextView category) const {
    return FService ? FService->AquireProjectObject(name, Text(category), action.GetStopSignal().get()) : nullptr;
  }
  void Release() {
    if (FObject) FService->ReleaseObject(FObject);
  }

  const Ref<TPMProjectObjectServiceImpl> FService;
  const Ref<TProjectObject> FObject;
  const Ref<T> FTyped;
};

}  // namespace Orvane
