/*
 * Keeps targets in one ordered list, with two maps that lead from an ID or a name to a place in
 * it. Lookups go through the maps, so a change that moves targets ends in FixUpIds, while
 * appending just records the new place. PushTarget puts a copy into the place of a target until
 * PopTarget restores it; in between, GetChildren hands out what the copy displaced.
 */
#include "Core/Targets/TargetCollection.h"

#include "Core/Actions/ActionProject.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

void TTargetCollection::Describe(ClassBuilder<TTargetCollection>& c) {
  c.Base<TSerializableObject>().StoredAs(u"targets").OldStoredName(u"actionlists");
  c.OldClassName(u"TPMActionListCollection");
}

// ---- Looking up ----

Ref<TTarget> TTargetCollection::GetListByIndex(int32_t index) const {
  // A negative index turns into a huge size_t, so this one comparison refuses it too.
  if (size_t(index) >= FTargets.size()) throw EListError(Concat({u"There is no target ", IntToText(index)}));
  return FTargets[size_t(index)];
}

Ref<TTarget> TTargetCollection::GetListByName(TextView name) const {
  auto found = FPlacesByName.find(name);
  return found == FPlacesByName.end() ? nullptr : FTargets[found->second];
}

Ref<TTarget> TTargetCollection::GetListByTargetID(TextView targetID) const {
  auto found = FPlacesByID.find(targetID);
  if (found == FPlacesByID.end()) return nullptr;
  // A target whose ID changed after the maps were filled is found by neither ID until FixUpIds
  // runs: the old one fails the comparison below.
  const Ref<TTarget>& target = FTargets[found->second];
  return SameText(target->GetTargetID(), targetID) ? target : nullptr;  // it may have another one by now
}

void TTargetCollection::FixUpIds() {
  FPlacesByID.clear();
  FPlacesByName.clear();
  for (size_t place = 0; place < FTargets.size(); place++) Remember(place);
}

// An entry that exists is left alone, so of two targets named alike at places 1 and 3 the lookup
// gives place 1. Once that one is removed, the rebuild finds the other at place 2.
void TTargetCollection::Remember(size_t place) {
  FPlacesByID.emplace(FTargets[place]->GetTargetID(), place);
  FPlacesByName.emplace(FTargets[place]->GetListName(), place);
}

// ---- Changing ----

Ref<TTarget> TTargetCollection::AddNewActionList(const Text& name) {
  if (GetListByName(name)) throw Exception(Concat({u"Target : [", name, u"] already exists"}));
  auto target = Make<TTarget>();
  target->SetListName(name);
  Add(target);
  return target;
}

void TTargetCollection::Insert(const Ref<TTarget>& target, int32_t index) {
  if (auto project = FProject.Data()) target->SetProject(project);
  target->FCollection = this;
  // With three targets, index 3 or 7 appends and only place 3 is recorded; index 1 shifts those
  // behind it, so all places are recorded anew. A negative index counts as 0.
  const bool isLast = index >= GetCount();
  FTargets.insert(isLast ? FTargets.end() : FTargets.begin() + std::max(index, 0), target);
  if (isLast) Remember(FTargets.size() - 1);
  else FixUpIds();
}

void TTargetCollection::RemoveActionList(const TTarget& target) {
  auto found = std::ranges::find(FTargets, &target, &Ref<TTarget>::Get);
  if (found == FTargets.end()) return;
  (*found)->FCollection = nullptr;
  FTargets.erase(found);
  FixUpIds();
}

void TTargetCollection::Swap(int32_t index1, int32_t index2) {
  std::swap(FTargets.at(size_t(index1)), FTargets.at(size_t(index2)));
  FixUpIds();
}

void TTargetCollection::Reset() {
  for (auto& target : FTargets) {
    target->Clear();
    target->FCollection = nullptr;
  }
  FTargets.clear();
  FReplaced.clear();
  // Has to come before AddNewActionList, whose search for the name would otherwise find an old
  // place in the emptied list.
  FixUpIds();
  AddNewActionList(Text(cDefaultTargetName))->SetIsMain(true);
}

void TTargetCollection::SetProject(const Ref<IActionProject>& value) {
  FProject = value;
  for (auto& target : FTargets) target->SetProject(value);
}

void TTargetCollection::PushTarget(const Ref<TTarget>& target) {
  auto found = FPlacesByID.find(target->GetTargetID());
  Assert(found != FPlacesByID.end(), u"There is no target for the copy to stand for");
  FReplaced[target.Get()] = std::exchange(FTargets[found->second], target);
  FixUpIds();
}

// Pushes for one ID can nest: with A replaced by B and B by C, popping C gives B its place back.
// Popping B first fails, as B has no place then.
void TTargetCollection::PopTarget(const TTarget& target) {
  auto replaced = FReplaced.find(&target);
  auto place = std::ranges::find(FTargets, &target, &Ref<TTarget>::Get);
  Assert(replaced != FReplaced.end() && place != FTargets.end(), u"The target was not pushed");
  *place = replaced->second;
  FReplaced.erase(replaced);
  FixUpIds();
}

// ---- Storing ----

void TTargetCollection::GetChildren(const TSerializeChildProc& proc) const {
  for (auto& target : FTargets) {
    auto replaced = FReplaced.find(target.Get());
    proc(replaced == FReplaced.end() ? target : replaced->second);
  }
}

void TTargetCollection::AddChildObject(const Ref<TSerializableObject>& child) {
  auto target = Cast<TTarget>(child);
  if (!target) return;
  if (!SameText(target->GetListName(), cDefaultTargetName)) return Add(target);
  // The default target that is there, such as the one Reset makes, gives way to the one being
  // added, which goes to the front.
  if (auto old = GetStartActionList()) RemoveActionList(*old);
  Insert(target, 0);
  target->SetIsMain(true);
}

}  // namespace Orvane
