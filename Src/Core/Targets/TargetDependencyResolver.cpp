/*
 * Builds the tree of dependencies below a target, and answers from it whether there is a cycle or
 * whether one target needs another. GrowFor makes the root, Expand adds children and goes down,
 * and NeedTarget turns their IDs into targets of the collection. A call builds its own tree, so
 * changed dependencies show in the next one.
 */
#include "Core/Targets/TargetDependencyResolver.h"

#include "Runtime/Format.h"

namespace Orvane {
namespace {

class DependencyTree {
public:
  using TNode = TTargetDependencyResolver::TNode;
  DependencyTree(const TTargetCollection& targets, bool isOfEnabled)
      : FTargets(targets), FIsOfEnabled(isOfEnabled) {}

  TNode GrowFor(const TTarget& target) {
    auto root = Make<TTreeNode<TTargetDependency>>(Make<TTargetDependency>(target.GetTargetID()));
    try {
      Expand(root, target);
    } catch (const ETreeNodeAlreadyExists& error) {
      throw EDependencyCircularReference(error.Message());
    }
    return root;
  }

private:
  // Many targets may depend on the same few, which in turn depend on others: each is expanded only once.
  void Expand(const TNode& node, const TTarget& target) {
    if (auto known = FExpanded.find(target.GetTargetID()); known != FExpanded.end())
      return node->ShareChildrenOf(*known->second);
    for (auto& dependency : target.GetDependencies()->GetItems())
      if (dependency->GetEnabled() || !FIsOfEnabled) node->AddChild(dependency);
    if (!node->HasChildren()) return;
    // Has to come before the descent, which a cycle would make endless. With A needing B and B
    // needing A, the keys from the lower A upwards are a, b, a: the second a raises an error that
    // names A and B.
    CheckForCycle(*node);
    for (auto& child : node->GetChildren()) Expand(child, NeedTarget(*child->GetData()));
    // Entered only when the whole branch is done. A target that is still being expanded is thus
    // not found at the top, and its cycle reaches the check instead of being hidden by shared
    // children.
    FExpanded.emplace(target.GetTargetID(), node);
  }

  void CheckForCycle(TTreeNode<TTargetDependency>& node) const {
    auto keyOf = [](const TTargetDependency& dependency) { return LowerAscii(dependency.GetTargetID()); };
    auto nameOf = [this](const TTargetDependency& dependency) {
      return NeedTarget(dependency).GetListName();
    };
    node.CheckForDuplicates(keyOf, nameOf, TVisitorDirection::VisitParents);
  }

  // The result refers to an object that the collection holds, so the collection must not change
  // while the tree grows.
  const TTarget& NeedTarget(const TTargetDependency& dependency) const {
    const Text& id = dependency.GetTargetID();
    if (auto target = FTargets.GetListByTargetID(id)) return *target;
    throw EDependencyNotFound(Format(u"Target [%s] not found in Target Collection provided", {id}));
  }

  const TTargetCollection& FTargets;
  const bool FIsOfEnabled;
  NameMap<TNode> FExpanded;
};

}  // namespace

TTargetDependencyResolver::TNode TTargetDependencyResolver::ResolveDependenciesFor(
    const TTarget& target, const TTargetCollection& targetList) {
  return DependencyTree(targetList, false).GrowFor(target);
}

TTargetDependencyResolver::TNode TTargetDependencyResolver::ResolveEnabledDependenciesFor(
    const TTarget& target, const TTargetCollection& targetList) {
  return DependencyTree(targetList, true).GrowFor(target);
}

// Disabled dependencies count too. A target that isn't in the list gives no answer:
// EDependencyNotFound goes on to the caller.
bool TTargetDependencyResolver::TargetHasCircularDependencies(const TTarget& target,
                                                              const TTargetCollection& targetList) {
  try {
    ResolveDependenciesFor(target, targetList);
    return false;
  } catch (const EDependencyCircularReference&) {
    return true;
  }
}

// True when dependentOf needs target, at any depth: if A depends on B, it holds for B as target
// and A as dependentOf. A cycle below dependentOf raises.
bool TTargetDependencyResolver::TargetIsDependentOf(const TTarget& target, const TTarget& dependentOf,
                                                    const TTargetCollection& targetList) {
  auto all = ResolveDependenciesFor(dependentOf, targetList)->Flattern({TFlatternOption::Unique});
  return std::ranges::any_of(
      all, [&](auto& dependency) { return SameText(dependency->GetTargetID(), target.GetTargetID()); });
}

}  // namespace Orvane
