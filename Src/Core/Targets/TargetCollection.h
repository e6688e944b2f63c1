#pragma once

#include "Core/Targets/Target.h"

namespace Orvane {

inline constexpr TextView cDefaultTargetName = u"Default";

// The targets of a project, in the order that users give them.
class TTargetCollection : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetCollection>& c);

  const std::vector<Ref<TTarget>>& GetTargets() const { return FTargets; }
  int32_t GetCount() const { return int32_t(FTargets.size()); }
  Ref<TTarget> GetListByIndex(int32_t index) const;  // raises EListError outside the list
  Ref<TTarget> GetListByName(TextView name) const;   // these answer null when there is none
  Ref<TTarget> GetListByTargetID(TextView targetID) const;
  Ref<TTarget> GetStartActionList() const { return GetListByName(cDefaultTargetName); }

  Ref<TTarget> AddNewActionList(const Text& name);  // raises when the name is taken
  void Add(const Ref<TTarget>& target) { Insert(target, GetCount()); }
  void Insert(const Ref<TTarget>& target, int32_t index);  // behind the last one if there are fewer
  void RemoveActionList(const TTarget& target);
  void Swap(int32_t index1, int32_t index2);
  void Reset();  // leaves an empty default target, and nothing else
  void FixUpIds();  // to be called when IDs of targets have changed
  void SetProject(const Ref<IActionProject>& value);

  // For a run, a copy takes the place of the target with its ID. Files keep holding the target.
  void PushTarget(const Ref<TTarget>& target);
  void PopTarget(const TTarget& target);

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  void Remember(size_t place);

  std::vector<Ref<TTarget>> FTargets;
  NameMap<size_t> FPlacesByID, FPlacesByName;  // of the first of each
  std::unordered_map<const TTarget*, Ref<TTarget>> FReplaced;  // by the copies that have their places
  WeakRef<IActionProject> FProject;
};

}  // namespace Orvane
