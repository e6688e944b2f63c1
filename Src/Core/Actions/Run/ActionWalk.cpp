#include "Core/Actions/Action.h"
#include "Core/Actions/Run/ActionRun.h"
#include "Runtime/Finally.h"

namespace Orvane {

Ref<TPMAction> TPMAction::GetNextAction(TPMAction& from) {
  using enum TPMNextAction;
  using enum TPMNextActionSourceState;
  if (!PassesToChildren()) return GetParentGetNextAction();
  if (&from == this)
    return Follow(GetNextActionSource(nsBeforeChildren, naFirstChild));
  if (from.GetParent() != this) return nullptr;
  if (auto next = GetNextExcutableChildAction(from)) return next;
  return Follow(GetNextActionSource(nsAfterChildren, naDelegateToParent));
}

Ref<TPMAction> TPMAction::GetNextAction(const Ref<IPMActionContext>& context, TPMAction& from) {
  if (Run() || !context) return GetNextAction(from);
  // The action has ended, but the script that it decides by may log messages.
  SetRun(std::make_shared<TActionRun>(*this, context));
  const Finally released([this] { SetRun(nullptr); });
  return GetNextAction(from);
}

bool TPMAction::PassesToChildren() const {
  TPMActionStatus status = GetActionStatus();
  const bool isOn = GetEnabled() || GetIsRootAction();  // the root of a target can't be turned off
  return isOn && (status == TPMActionStatus::bsReady || status == TPMActionStatus::bsRunning ||
                  status == TPMActionStatus::bsCompleted);
}

Ref<TPMAction> TPMAction::Follow(TPMNextAction route) {
  switch (route) {
    case TPMNextAction::naNone: break;
    case TPMNextAction::naFirstChild:
      if (auto first = GetFirstExcutableChildAction()) return first;
      return GetParentGetNextAction();
    case TPMNextAction::naSelf: return this;
    case TPMNextAction::naDelegateToParent: return GetParentGetNextAction();
    case TPMNextAction::naParentNextSibling: return GetParentGetNextSiblingAction();
  }
  return nullptr;
}

Ref<TPMAction> TPMAction::GetParentGetNextAction() {
  auto parent = GetParent();
  return parent ? parent->GetNextAction(*this) : nullptr;
}

// Leaves the block that the parent is, without asking it.
Ref<TPMAction> TPMAction::GetParentGetNextSiblingAction() {
  auto parent = GetParent();
  auto grandparent = parent ? parent->GetParent() : nullptr;
  return grandparent ? grandparent->GetNextAction(GetActionContext(), *parent) : nullptr;
}

Ref<TPMAction> TPMAction::GetFirstExcutableChildAction() const { return FirstExcutableFrom(0); }

Ref<TPMAction> TPMAction::GetNextExcutableChildAction(const TPMAction& child) const {
  int32_t place = GetChildActionIndexOf(child);
  return place < 0 ? nullptr : FirstExcutableFrom(size_t(place) + 1);
}

Ref<TPMAction> TPMAction::FirstExcutableFrom(size_t place) const {
  for (; place < FChildren.size(); place++)
    if (FChildren[place]->GetIsRunable()) return FChildren[place];
  return nullptr;
}

}  // namespace Orvane
