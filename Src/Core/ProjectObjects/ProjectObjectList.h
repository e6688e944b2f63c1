#pragma once

#include "Core/ProjectObjects/ProjectObject.h"
#include "Runtime/DispatchWrapper.h"

#include <mutex>
#include <thread>

namespace Orvane {

class StopSignal;

// The objects of a project, or of a run, in the order in which they came. It may be used from any thread.
class TPMProjectObjectList : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TPMProjectObjectList>& c);

  void AddObject(const Ref<TProjectObject>& object);  // unless its name is taken in its category
  void DeleteObject(TextView name, TextView category);
  void Clear();
  void ResetObjects();  // to where a run begins

  // Several definitions may have one name. One of them is in sight: the first, until another one is shown. When it
  // is removed, the next of its name takes its place.
  void AddDefinition(const Ref<TProjectObject>& object);  // unless it is there already
  void ShowDefinition(const Ref<TProjectObject>& object);
  void RemoveDefinition(const Ref<TProjectObject>& object);

  int GetCount() const;
  Ref<TProjectObject> ProjectObjects(int index) const;  // raises EListError outside the list
  std::vector<Ref<TProjectObject>> GetObjects() const;
  std::vector<Ref<TProjectObject>> GetObjects(TextView category) const;
  Ref<TProjectObject> GetObjectByName(TextView name, TextView category) const;
  Ref<TProjectObject> FindObjectByName(const Text& name) const;    // the first, of whatever category
  bool IsDuplicateObject(TextView name, TextView category) const;  // no name at all is never taken

  // Takes an object for this thread alone, after waiting for the thread that has it. Each time needs a
  // release on the same thread. An object that isn't there is neither waited for nor taken. A wait that was
  // stopped gives null, too.
  Ref<TProjectObject> AquireObject(TextView name, TextView category, StopSignal* stop = nullptr);
  Ref<TProjectObject> AquireObject(const Ref<TProjectObject>& object, StopSignal* stop = nullptr);
  void ReleaseObject(const Ref<TProjectObject>& object);  // one that this thread hasn't taken is passed over

protected:
  TextView GetDefaultMember() const override { return u"ProjectObjects"; }

private:
  struct Hold;
  struct TListed {
    Ref<TProjectObject> Object;
    bool IsInSight = true;
  };
  using TObjects = std::vector<TListed>;
  template <class Condition> Ref<TProjectObject> FindLocked(Condition matches) const;
  void ShowFirstsLocked();  // of each name
  Ref<TProjectObject> EraseLocked(TObjects::iterator place);
  std::shared_ptr<Hold> TakeOrFindHold(const Ref<TProjectObject>& object);

  mutable std::mutex FLock;  // guards both lists; never held while waiting for an object
  TObjects FObjects;
  std::vector<std::shared_ptr<Hold>> FHolds;  // of every object that is taken, also of those that have left
};

}  // namespace Orvane
