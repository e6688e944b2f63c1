#pragma once

#include "Core/Targets/TargetCollection.h"
#include "Core/Targets/TargetDependencies.h"
#include "Core/Targets/TreeNode.h"

namespace Orvane {

class EDependencyNotFound : public Exception { using Exception::Exception; };
class EDependencyCircularReference : public Exception { using Exception::Exception; };

// Finds all that must run before a target, at any depth. IDs compare ignoring case.
struct TTargetDependencyResolver {
  using TNode = Ref<TTreeNode<TTargetDependency>>;

  // The target itself is the root. Raises for a target that isn't in the list, and for targets that depend on
  // themselves. Editors want the disabled dependencies too, which may be enabled later; a run doesn't.
  static TNode ResolveDependenciesFor(const TTarget& target, const TTargetCollection& targetList);
  static TNode ResolveEnabledDependenciesFor(const TTarget& target, const TTargetCollection& targetList);

  static bool TargetHasCircularDependencies(const TTarget& target, const TTargetCollection& targetList);
  static bool TargetIsDependentOf(const TTarget& target, const TTarget& dependentOf,
                                  const TTargetCollection& targetList);  // a target is dependent of itself
};

}  // namespace Orvane
