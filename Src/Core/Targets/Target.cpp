/*
 * Holds a target's tree of actions, its parameters and its dependencies together, and reads,
 * searches, copies and resets them. Variables are looked up from the root action to the parameters
 * and on to those of the project, so the setters of root and parameters join the two again
 * whenever one is replaced. While a file is read, AddChildObject merges what comes in, and actions
 * without a root wait until Loaded puts them into the tree. Clone makes a separate tree for a run
 * beside this one.
 */
#include "Core/Targets/Target.h"

#include "Core/Actions/ActionProject.h"
#include "Core/Actions/TargetReference.h"
#include "Core/Serialization/ObjectCopier.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Targets/TargetParameters.h"
#include "Runtime/Guid.h"
#include "Runtime/Threads.h"

#include <algorithm>

namespace Orvane {
namespace {

// The first action for which `matches` holds, each before those below it.
template <class Matches> Ref<TPMAction> FindActionFrom(TPMAction& action, const Matches& matches) {
  // Depth first: with A and B below the root and A1 below A, the order is root, A, A1, B.
  if (matches(action)) return &action;
  for (auto& child : action.GetChildActions())
    if (auto found = FindActionFrom(*child, matches)) return found;
  return nullptr;
}

// Compares the exact class, as a cast would accept every derived action too.
bool IsOldRoot(const Ref<TPMAction>& action) { return &action->GetClass() == &ClassInfo::Of<TPMAction>(); }

}  // namespace

void TTarget::Describe(ClassBuilder<TTarget>& c) {
  c.Base<TSerializableObject>().StoredAs(u"target");
  c.OldStoredName(u"actionlist").OldClassName(u"TPMActionList").OldPropertyName(u"ListID", u"TargetID");
  c.Published(u"TargetID", &TTarget::FTargetID);
  c.Published(u"Name", &TTarget::FName, &TTarget::SetListName);
  // A second name for the same field; stored as well, the ID would be written twice.
  c.Published(u"UniqueID", &TTarget::FTargetID).NotStored();
  c.Help({u"TargetID=By which actions and dependencies name it",
          u"Name=By which people name it"});
}

TTarget::TTarget() : FRootAction(Make<TRootAction>()), FDependencies(Make<TTargetDependencies>()) {
  // Goes through the setter, so that the root made above gets these parameters as its namespace.
  SetParameters(Make<TTargetParametersCollection>());
  FParameters->SetNameSpaceScope(TVariableScope::vtParameters);
}

TTarget::TTarget(const Text& targetID, const Ref<TVariableNamespace>& variables) : TTarget() {
  FTargetID = targetID;
  FIsPseudo = true;
  FParameters->SetParentNamespace(variables);
  FParameters->SetName(u"PseudoTargetParameters");
  FRootAction->SetRunCount(1);
}

void TTarget::SetListName(const Text& value) {
  FName = value;
  if (auto collection = FCollection.Data()) collection->FixUpIds();
}

void TTarget::GenerateNewID() {
  // Both IDs become equal, as in a new target, where the target ID starts as the object ID.
  FTargetID = NewGUIDString();
  SetObjectID(FTargetID);
}

void TTarget::SetProject(const Ref<IActionProject>& value) {
  auto root = Cast<TSerializableObject>(value);
  if (root != FRootAction->GetRootObject()) SetTreeRoot(root);  // a root that was read has one
  // Null cuts the parameters off from the variables of the former project.
  FParameters->SetParentNamespace(value ? value->GetVariables() : nullptr);
}

void TTarget::SetParameters(const Ref<TTargetParametersCollection>& value) {
  // The root holds its namespace only weakly; this reference keeps it alive.
  FParameters = value;
  FRootAction->SetVariableNameSpace(FParameters);
}

void TTarget::SetRootAction(const Ref<TRootAction>& value) {
  FRootAction = value;
  FRootAction->SetVariableNameSpace(FParameters);
}

// ---- Actions ----

void TTarget::ForEachAction(const std::function<void(TPMAction&)>& visit) const {
  // The result is false for each action, so the search never stops early. As it walks the lists of
  // children, `visit` must not add or remove actions.
  FindActionFrom(*FRootAction, [&](TPMAction& action) { return visit(action), false; });
}

int32_t TTarget::GetActionCount() const {
  int32_t count = -1;  // without the root
  // The root is visited too: with three actions this adds 4, which gives 3.
  ForEachAction([&](TPMAction&) { count++; });
  return count;
}

bool TTarget::HasActions() const { return bool(FRootAction->GetFirstExcutableChildAction()); }

void TTarget::Clear() { FRootAction->RemoveChildren(); }

Ref<TPMAction> TTarget::FindActionByID(TextView id) const {
  // The search includes the root, so its own ID finds it.
  return FindActionFrom(*FRootAction, [&](TPMAction& action) { return action.GetObjectID() == id; });
}

Ref<TPMAction> TTarget::FindActionByOriginalID(TextView id) const {
  return FindActionFrom(*FRootAction, [&](TPMAction& action) { return action.GetOriginalActionID() == id; });
}

Ref<TPMAction> TTarget::FindActionByDescription(TextView description) const {
  return FindActionFrom(*FRootAction,
                        [&](TPMAction& action) { return action.GetDescription() == description; });
}

bool TTarget::ValidateActionList(const Ref<TObject>& applicationInstance,
                                 TPMActionValidateErrorList& errorList) {
  return FRootAction->InternalValidate(applicationInstance, errorList, true);
}

void TTarget::ReloadAllCustomActionsFromPackageDefs() {
  ForEachAction([](TPMAction& action) { action.ReloadFromActionDef(); });
}

void TTarget::ResetLocalVariablesForDesignTime() {
  ForEachAction([](TPMAction& action) {
    // Caught for each action, so that one failure doesn't keep the later ones from their reset.
    try {
      action.ResetLocalVariables(false);
    } catch (const std::exception&) {
      // The action tells it when it runs, if it ever does.
    }
  });
}

void TTarget::ChangeTargetReferences(const NameMap<Text>& newIDs) {
  // Each reference is looked up just once: with A to B and B to C in the map, one to A becomes B,
  // not C.
  for (auto& dependency : FDependencies->GetItems())
    if (auto changed = newIDs.find(dependency->GetTargetID()); changed != newIDs.end())
      dependency->SetTargetID(changed->second);
  ForEachAction([&](TPMAction& action) {
    auto* reference = dynamic_cast<ITargetReference*>(&action);
    if (!reference) return;
    if (auto changed = newIDs.find(reference->GetReferredTargetID()); changed != newIDs.end())
      reference->SetReferredTargetID(changed->second);
  });
}

// ---- Runs ----

Ref<TTarget> TTarget::Clone(const Ref<TSerializableObject>& newRoot,
                            const Ref<TVariableNamespace>& variables) const {
  auto copy = Make<TTarget>();
  copy->FCopyRoot = newRoot ? newRoot : FRootAction->GetRootObject();
  Assert(bool(copy->FCopyRoot), u"The copy of a target needs a root");
  copy->SetRootObject(copy->FCopyRoot);
  {
    std::lock_guard lock(GetMonitor());  // parallel branches may copy it at the same time
    // Whichever of these two setters comes last ties the copied actions to the copied parameters.
    copy->SetParameters(FParameters->Clone());
    copy->SetRootAction(Cast<TRootAction>(FRootAction->CloneAction(true, copy->FCopyRoot, true)));
    copy->FDependencies = FDependencies->Clone();
  }
  copy->FParameters->SetParentNamespace(variables);
  CopyProperties(*this, *copy);
  copy->FRootAction->ResetBuildStatus();
  return copy;
}

void TTarget::Reset() {
  FRootAction->ResetBuildStatus();
  // An included target goes on counting: after three runs it stays at 3, where another one returns
  // to 0.
  if (!FIsIncluded) FRunInstance = 0;
}

// ---- Storing ----

void TTarget::GetChildren(const TSerializeChildProc& proc) const {
  // Empty lists are left out; a reader still has the empty ones from the constructor.
  if (FParameters->GetCount() > 0) proc(FParameters);
  proc(FRootAction);
  if (FDependencies->GetCount() > 0) proc(FDependencies);
}

// Who writes a file by hand may have several lists of a kind: all of them count.
void TTarget::AddChildObject(const Ref<TSerializableObject>& child) {
  // Must be asked before TPMAction, its base class, or a root would end up among the loose
  // actions.
  if (auto root = Cast<TRootAction>(child)) {
    // The first root read replaces the one from the constructor; a later one only hands over its
    // actions.
    if (FHasReadRoot) TakeActionsOf(*root);
    else SetRootAction(root);
    FHasReadRoot = true;
  } else if (auto action = Cast<TPMAction>(child)) {
    // Where it belongs is known only in Loaded, as a root may still follow.
    FLooseActions.push_back(action);
  } else if (auto parameter = Cast<TTargetParameter>(child)) {
    FParameters->AddExistingParameter(parameter);
  } else if (auto parameters = Cast<TTargetParametersCollection>(child)) {
    // Saved before the setter replaces the list, so that parameters read earlier join the new one.
    const auto before = FParameters->ToList();
    SetParameters(parameters);
    for (auto& each : before) FParameters->AddExistingParameter(each);
  } else if (auto dependencies = Cast<TTargetDependencies>(child)) {
    for (auto& each : dependencies->GetItems()) FDependencies->AddChildObject(each);
  } else {
    FDependencies->AddChildObject(child);  // one without its list
  }
}

void TTarget::TakeActionsOf(const TPMAction& root) {
  // Walks a copy of the list, as giving a child another parent changes the list it was in.
  for (auto& child : TPMAction::TChildren(root.GetChildActions())) child->SetParent(FRootAction);
}

void TTarget::Loaded() {
  // A target that was read without a project around it keeps the parent namespace it has.
  if (auto project = Cast<IActionProject>(GetRootObject()))
    FParameters->SetParentNamespace(project->GetVariables());
  // Settled before the loop, so that an old root counts also for the loose actions that precede
  // it.
  const bool hasRoot = FHasReadRoot || std::ranges::any_of(FLooseActions, IsOldRoot);
  for (auto& action : std::exchange(FLooseActions, {})) {
    // An old root with A and B beside a loose C leaves A, B and C below the root action, and is
    // itself dropped. Without any root, even an object of an unknown class is taken for an action.
    if (IsOldRoot(action)) TakeActionsOf(*action);
    else if (hasRoot && IsOfUnknownClass(*action)) KeepUnusedObject(action);  // something else than an action
    else action->SetParent(FRootAction);
  }
}

}  // namespace Orvane
