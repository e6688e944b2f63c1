/*
 * Implements single dependencies with their parameter values, and the ordered list of them. Clone
 * goes down from the list to each dependency, while storing passes the values as children of the
 * dependency itself, with no level for the list that holds them.
 */
#include "Core/Targets/TargetDependencies.h"

#include "Core/Variables/TargetParamValues.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {

// ---- TTargetDependency ----

void TTargetDependency::Describe(ClassBuilder<TTargetDependency>& c) {
  c.Base<TSerializableObject>().StoredAs(u"target.dependency");
  c.Published(u"TargetID", &TTargetDependency::FTargetID);
  c.Published(u"Params", &TTargetDependency::GetParams, &TTargetDependency::SetParams);
  c.Published(u"Enabled", &TTargetDependency::FEnabled);
  c.Published(u"ResetDependencyChain", &TTargetDependency::FResetDependencyChain);
  c.Hide({u"Params"});  // files have the objects
  c.Help({u"TargetID=The target that runs before",
          u"ResetDependencyChain=It runs again even if it has run already as a dependency"});
}

TTargetDependency::TTargetDependency(const Text& targetID, const Ref<TTargetParamValueList>& params,
                                     bool resetDependencyChain, bool enabled)
    : FTargetID(targetID),
      FParams(Make<TTargetParamValueList>()),
      FResetDependencyChain(resetDependencyChain),
      FEnabled(enabled) {
  // Without params the new, empty list stays, so FParams is never null.
  if (params) SetParams(params);
}

// Works on the list that is there rather than replacing it, so a list obtained from GetParams
// stays the one in use. The value must not be null, which is why the constructor tests it first.
void TTargetDependency::SetParams(const Ref<TTargetParamValueList>& value) { FParams->Apply(*value); }

Ref<TTargetDependency> TTargetDependency::Clone() const {
  return Make<TTargetDependency>(FTargetID, FParams, FResetDependencyChain, FEnabled);
}

void TTargetDependency::GetChildren(const TSerializeChildProc& proc) const { FParams->GetChildren(proc); }

void TTargetDependency::AddChildObject(const Ref<TSerializableObject>& child) { FParams->AddChildObject(child); }

// ---- TTargetDependencies ----

void TTargetDependencies::Describe(ClassBuilder<TTargetDependencies>& c) {
  c.Base<TSerializableObject>().StoredAs(u"target.dependencies");
}

int32_t TTargetDependencies::IndexOf(TextView targetID) const {
  return IndexOfNamed(FItems, targetID, &TTargetDependency::GetTargetID);
}

void TTargetDependencies::Add(const Text& targetID, const Ref<TTargetParamValueList>& params,
                              bool resetDependencyChain, bool enabled) {
  FItems.push_back(Make<TTargetDependency>(targetID, params, resetDependencyChain, enabled));
}

// Goes by object and not by ID: another dependency on the same target stays, and one that isn't in
// the list changes nothing.
void TTargetDependencies::Delete(const TTargetDependency& dependency) {
  auto found = std::ranges::find(FItems, &dependency, [](auto& item) { return item.Get(); });
  if (found != FItems.end()) FItems.erase(found);
}

Ref<TTargetDependencies> TTargetDependencies::Clone() const {
  auto copy = Make<TTargetDependencies>();
  // Cloning each item lets the copy enable, disable or redirect a dependency without touching the
  // list it came from.
  for (auto& item : FItems) copy->FItems.push_back(item->Clone());
  return copy;
}

void TTargetDependencies::GetChildren(const TSerializeChildProc& proc) const {
  for (auto& item : FItems) proc(item);
}

void TTargetDependencies::AddChildObject(const Ref<TSerializableObject>& child) {
  // The child itself goes to the end of the list, not a copy; an object of another class is
  // ignored.
  if (auto item = Cast<TTargetDependency>(child)) FItems.push_back(item);
}

}  // namespace Orvane
