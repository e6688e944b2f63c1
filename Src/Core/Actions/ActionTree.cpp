#include "Core/Actions/Action.h"
#include "Core/Actions/ActionScript.h"
#include "Core/Actions/BreakPoint.h"
#include "Core/Actions/Run/OutputMonitor.h"
#include "Core/Serialization/ObjectCopier.h"
#include "Runtime/Exceptions.h"

#include <algorithm>

namespace Orvane {

// ---- Looking around ----

Ref<TPMAction> TPMAction::GetChildAction(int32_t index) const {
  return index >= 0 && index < GetChildActionCount() ? FChildren[size_t(index)] : nullptr;
}

int32_t TPMAction::GetChildActionIndexOf(const TPMAction& action) const {
  // An action that isn't among the children may still remember a place.
  int32_t place = action.FPlace;
  return place >= 0 && place < GetChildActionCount() && FChildren[size_t(place)] == &action ? place : -1;
}

Ref<TPMAction> TPMAction::GetNextSibling() const {
  auto parent = GetParent();
  return parent && parent->IsChildAction(*this) ? parent->GetChildAction(FPlace + 1) : nullptr;
}

Ref<TPMAction> TPMAction::GetPrevSibling() const {
  auto parent = GetParent();
  return parent && parent->IsChildAction(*this) ? parent->GetChildAction(FPlace - 1) : nullptr;
}

Ref<TPMAction> TPMAction::GetNextEnabledSibling() const {
  auto next = GetNextSibling();
  while (next && (next->IsComment() || !next->GetEnabled())) next = next->GetNextSibling();
  return next;
}

Ref<TPMAction> TPMAction::GetPrevEnabledSibling() const {
  auto previous = GetPrevSibling();
  while (previous && (previous->IsComment() || !previous->GetEnabled())) previous = previous->GetPrevSibling();
  return previous;
}

Ref<TPMAction> TPMAction::GetActionByOriginalID(TextView originalID) const {
  for (auto& child : FChildren)
    if (SameText(child->GetOriginalActionID(), originalID)) return child;
  for (auto& child : FChildren)
    if (auto found = child->GetActionByOriginalID(originalID)) return found;
  return nullptr;
}

bool TPMAction::IsUnder(const TPMAction& action) const {
  for (auto parent = GetParent(); parent; parent = parent->GetParent())
    if (parent == &action) return true;
  return false;
}

bool TPMAction::IsUnderAsync() const {
  if (GetActionType() == TPMActionType::atAsyncAction) return true;
  auto parent = GetParent();
  return parent && parent->IsUnderAsync();
}

bool TPMAction::IsActionOrKidsBannedUnderAsync() const {
  return !CanRunUnderAsync() ||
         std::ranges::any_of(FChildren, [](auto& child) { return child->IsActionOrKidsBannedUnderAsync(); });
}

bool TPMAction::CanMoveTo(const TPMAction& newParent) const {
  return !newParent.IsUnderAsync() || !IsActionOrKidsBannedUnderAsync();
}

// ---- Changing the tree ----

void TPMAction::SetParent(const Ref<TPMAction>& parent) {
  Assert(parent != this && !(parent && parent->IsUnder(*this)), u"An action can't be moved below itself");
  Ref<TPMAction> self = this;  // the list may hold the only reference
  if (auto old = GetParent())
    if (int32_t place = old->GetChildActionIndexOf(*this); place >= 0) old->EraseChild(size_t(place));
  FParent = parent;
  if (!parent) return;
  parent->InsertChild(parent->FChildren.size(), self);
  if (auto root = parent->GetRootObject(); root && root != GetRootObject()) SetTreeRoot(root);
  ParentChanged();
}

void TPMAction::AddChildAction(const Ref<TPMAction>& action) {
  if (!IsChildAction(*action)) action->SetParent(this);
}

void TPMAction::RemoveChildAction(TPMAction& action) {
  if (IsChildAction(action)) action.SetParent(nullptr);
}

void TPMAction::RemoveChildren() {
  for (auto& child : std::exchange(FChildren, {})) child->FParent = nullptr;
}

void TPMAction::Clear() {
  BeforeDeletion();
  for (auto& child : FChildren) child->Clear();
  RemoveChildren();
}

void TPMAction::MoveChildBefore(const Ref<TPMAction>& child, const TPMAction& action) {
  MoveChild(child, action, 0);
}

void TPMAction::MoveChildAfter(const Ref<TPMAction>& child, const TPMAction& action) {
  MoveChild(child, action, 1);
}

void TPMAction::MoveChild(const Ref<TPMAction>& child, const TPMAction& action, int32_t offset) {
  int32_t from = GetChildActionIndexOf(*child), to = GetChildActionIndexOf(action);
  if (from < 0 || to < 0) return;
  Ref<TPMAction> moved = child;  // `child` may be the reference in the list
  EraseChild(size_t(from));
  InsertChild(std::min(size_t(to + offset), FChildren.size()), moved);
}

void TPMAction::InternalSetParent(TPMAction& parent) { FParent = Ref<TPMAction>(&parent); }

void TPMAction::ParentChanged() {
  HandleParentChanged();
  for (auto& child : FChildren) child->ParentChanged();
}

void TPMAction::InsertChild(size_t place, const Ref<TPMAction>& action) {
  FChildren.insert(FChildren.begin() + ptrdiff_t(place), action);
  NumberChildrenFrom(place);
}

void TPMAction::EraseChild(size_t place) {
  FChildren.erase(FChildren.begin() + ptrdiff_t(place));
  NumberChildrenFrom(place);
}

void TPMAction::NumberChildrenFrom(size_t place) {
  for (; place < FChildren.size(); place++) FChildren[place]->FPlace = int32_t(place);
}

// ---- Storing and copying ----

void TPMAction::GetChildren(const TSerializeChildProc& proc) const {
  TSerializableObject::GetChildren(proc);
  for (auto& child : FChildren) proc(child);
  for (auto& script : FScripts)
    if (script->HasText()) proc(script);
  for (auto& monitor : FOutputMonitors) proc(monitor);
}

void TPMAction::AddChildObject(const Ref<TSerializableObject>& child) {
  TSerializableObject::AddChildObject(child);
  if (auto* action = As<TPMAction>(*child)) action->SetParent(this);
  else if (auto* script = As<TBuildScript>(*child)) AddChildScript(script);
  else if (auto* monitor = As<TPMActionOutputMonitor>(*child)) FOutputMonitors.push_back(monitor);
}

void TPMAction::Loaded() {
  TSerializableObject::Loaded();
  FOriginalActionID.clear();
}

Ref<TPMAction> TPMAction::CloneAction(bool includeChildren, const Ref<TSerializableObject>& newRoot, bool newIDs) {
  auto isWanted = [&](const TSerializableObject& child) {
    return includeChildren || !dynamic_cast<const TPMAction*>(&child);
  };
  auto clone = Cast<TPMAction>(CopyObject(*this, newRoot ? newRoot : GetRootObject(), isWanted));
  if (newIDs) clone->ResetID();
  clone->CopyUnstoredOfAll(*this);
  return clone;
}

void TPMAction::CopyUnstored(const TPMAction& source) {
  FHasLastingID = source.FHasLastingID;
  if (source.FBreakPoint) CloneBreakPoint(*source.FBreakPoint);
}

void TPMAction::CopyUnstoredOfAll(const TPMAction& source) {
  CopyUnstored(source);
  if (FChildren.size() != source.FChildren.size()) return;  // copied without its children
  for (size_t i = 0; i < FChildren.size(); i++) FChildren[i]->CopyUnstoredOfAll(*source.FChildren[i]);
}

void TPMAction::CreateBreakPoint() {
  FBreakPoint = Make<TActionBreakPoint>();
  FBreakPoint->SetActionID(GetObjectID());
}

void TPMAction::CloneBreakPoint(const TActionBreakPoint& breakPoint) { FBreakPoint = breakPoint.Clone(); }

}  // namespace Orvane
