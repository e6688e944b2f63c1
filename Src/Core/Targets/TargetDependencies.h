/*
 * Declares a dependency on another target and the ordered list of such dependencies. A dependency
 * names its target only by ID, so it can exist before that target does; TTargetDependencyResolver
 * looks the ID up in a collection when it builds its tree.
 */
#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Targets/Forward.h"
#include "Core/Variables/Forward.h"

namespace Orvane {

// Another target that has to run before one does, with the values for its parameters.
class TTargetDependency : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetDependency>& c);
  // Goes through the other constructor, so that a dependency made without arguments has its list
  // of values as well.
  TTargetDependency() : TTargetDependency(Text()) {}
  explicit TTargetDependency(const Text& targetID, const Ref<TTargetParamValueList>& params = nullptr,
                             bool resetDependencyChain = false, bool enabled = true);

  const Text& GetTargetID() const { return FTargetID; }
  void SetTargetID(const Text& value) { FTargetID = value; }
  const Ref<TTargetParamValueList>& GetParams() const { return FParams; }
  void SetParams(const Ref<TTargetParamValueList>& value);  // takes its values over
  // Before it, no target counts as run already.
  bool GetResetDependencyChain() const { return FResetDependencyChain; }
  void SetResetDependencyChain(bool value) { FResetDependencyChain = value; }
  bool GetEnabled() const { return FEnabled; }
  void SetEnabled(bool value) { FEnabled = value; }

  Ref<TTargetDependency> Clone() const;  // it shares the values

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  Text FTargetID;
  // Made by the constructor and never replaced afterwards, so users of GetParams needn't test for
  // null.
  Ref<TTargetParamValueList> FParams;
  bool FResetDependencyChain, FEnabled;
};

// In the order in which they run.
class TTargetDependencies : public TSerializableObject {
public:
  static void Describe(ClassBuilder<TTargetDependencies>& c);

  std::vector<Ref<TTargetDependency>>& GetItems() { return FItems; }
  int32_t GetCount() const { return int32_t(FItems.size()); }
  // An index outside the list raises std::out_of_range, also a negative one, which becomes a huge
  // number in the cast.
  const Ref<TTargetDependency>& GetItem(int32_t index) const { return FItems.at(size_t(index)); }
  void SetItem(int32_t index, const Ref<TTargetDependency>& value) { FItems.at(size_t(index)) = value; }
  int32_t IndexOf(TextView targetID) const;  // -1: there is none
  void Add(const Text& targetID, const Ref<TTargetParamValueList>& params = nullptr,
           bool resetDependencyChain = false, bool enabled = true);
  void Delete(const TTargetDependency& dependency);
  void Clear() { FItems.clear(); }
  // Both lists then hold the same dependency objects, so SetEnabled on an item of one shows in the
  // other. Clone makes separate ones.
  void Assign(const TTargetDependencies& other) { FItems = other.FItems; }

  Ref<TTargetDependencies> Clone() const;

  void GetChildren(const TSerializeChildProc& proc) const override;
  void AddChildObject(const Ref<TSerializableObject>& child) override;

private:
  // Nothing compares IDs when items are added, so a target may occur twice; IndexOf looks by ID,
  // Delete by object.
  std::vector<Ref<TTargetDependency>> FItems;
};

}  // namespace Orvane
