#pragma once

#include "Core/Stepping/Target.h"

namespace Orvane {

inline constexpr TextView cDefaultTargetName = u"Default";

// The targets of a project, in the order that users give them.
class TTargetCollection : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetCollection>& c);

  const std::vector<Ref<ITarget>>& GetTargets() const { return FTargets; }
  int32_t GetCount() const { return int32_t(FTargets.size()); }
  Ref<ITarget> GetListByIndex(int32_t index) const;  // raises EListError outside the list
  Ref<ITarget> GetListByName(TextView name) const;   // these answer null when there is none
  Ref<ITarget> GetListByTargetID(TextView targetID) const;
  Ref<ITarget> GetStartActionList() const { return GetListByName(cDefaultTargetName); }

  Ref<ITarget> AddNewActionList(const Text& name);  // raises when the name is taken
  void Add(const Ref<ITarget>& target) { Insert(target, GetCount()); }
  void Insert(const Ref<ITarget>& target, int32_t index);  // behind the last one if there are fewer
  void RemoveActionList(const ITarget& target);
  void Swap(int32_t index1, int32_t index2);
  void Reset();  // leaves an empty default target, and nothing else
  void FixUpIds();  // to be called when IDs of targets have changed
  void SetProject(const Ref<IActionProject>& value);

  // For a run, a copy takes the place of the target with its ID. Files keep holding the target.
  void PushTarget(const Ref<ITarget>& target);
  void PopTarget(const ITarget& target);

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<ISerializable>& child) override;

private:
  void Remember(size_t place);

  std::vector<Ref<ITarget>> FTargets;
  NameMap<size_t> FPlacesByID, FPlacesByName;  // of the first of each
  std::unordered_map<const ITarget*, Ref<ITarget>> FReplaced;  // by the copies that have their places
  WeakRef<IActionProject> FProject;
};

}  // namespace Orvane
