#pragma once

#include "Core/Stepping/TargetCollection.h"
#include "Core/Stepping/TargetDependencies.h"
#include "Core/Stepping/TreeNode.h"

namespace Orvane {

class EDependencyNotFound : public Exception { using Exception::Exception; };
class EDependencyCircularReference : public Exception { using Exception::Exception; };

// Finds all that must run before a target, at any depth. IDs compare ignoring case.
struct TTargetDependencyResolver {
  using TNode = Ref<TTreeNode<ITargetDependency>>;

  // The target itself is the root. Disabled dependencies are in the tree too. Raises for a target that isn't
  // in the list, and for targets that depend on themselves.
  static TNode ResolveDependenciesFor(const ITarget& target, const ITargetCollection& targetList);

  static bool TargetHasCircularDependencies(const ITarget& target, const ITargetCollection& targetList);
  static bool TargetIsDependentOf(const ITarget& target, const ITarget& dependentOf,
                                  const ITargetCollection& targetList);  // a target is dependent of itself
};

}  // namespace Orvane
