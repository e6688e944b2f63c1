#pragma once

#include "Runtime/Enumeration.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Object.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

namespace Orvane {

enum class TVisitorDirection { VisitChildren, VisitParents };
enum class TRecursionMethod { HeadRecursion, TailRecursion };  // a node before or after where it leads to
enum class TFlatternOption { Unique, ExcludeRoot };
using TFlatternOptions = TSet<TFlatternOption>;

class ETreeNodeAlreadyExists : public Exception { using Exception::Exception; };

// A tree of objects. A node holds its children and knows its parent.
template <class T>
class TTreeNode : public TObject {
public:
  using TNode = Ref<TTreeNode>;
  using TVisitor = std::function<bool(TTreeNode& node)>;  // false ends the walk

  explicit TTreeNode(const Ref<T>& data = nullptr) : FData(data) {}

  const Ref<T>& GetData() const { return FData; }
  void SetData(const Ref<T>& value) { FData = value; }
  TNode GetParent() const { return FParent.Data(); }
  const std::vector<TNode>& GetChildren() const { return *FChildren; }
  bool HasChildren() const { return !FChildren->empty(); }

  TNode AddChild(const Ref<T>& data = nullptr) { return AddChild(Make<TTreeNode>(data)); }
  TNode AddChild(const TNode& child) {
    child->FParent = TNode(this);
    return FChildren->emplace_back(child);
  }
  // Shows the children of another node here, too. Their parent is still that node.
  void ShareChildrenOf(const TTreeNode& node) { FChildren = node.FChildren; }
  template <class Compare> void SortChildren(Compare isBefore) {
    std::ranges::stable_sort(*FChildren, isBefore, &TTreeNode::GetData);
  }

  bool Accept(const TVisitor& visit, TRecursionMethod method, TVisitorDirection direction) {
    const bool isHead = method == TRecursionMethod::HeadRecursion;
    if (isHead && !visit(*this)) return false;
    if (direction == TVisitorDirection::VisitChildren) {
      for (auto& child : *FChildren)
        if (!child->Accept(visit, method, direction)) return false;
    } else if (auto parent = GetParent()) {
      if (!parent->Accept(visit, method, direction)) return false;
    }
    return isHead || visit(*this);
  }

  // Raises when two nodes on the way have the same key; `nameOf` is what the message calls them.
  template <class KeyOf, class NameOf>
  void CheckForDuplicates(KeyOf keyOf, NameOf nameOf, TVisitorDirection direction) {
    std::unordered_set<Text> keys;
    const T* previous = nullptr;
    Accept(
        [&](TTreeNode& node) {
          if (!keys.insert(keyOf(*node.FData)).second)
            throw ETreeNodeAlreadyExists(Concat({u"Item [", nameOf(*node.FData), u"] and [",
                                                 nameOf(*previous), u"] reference each other."}));
          previous = node.FData.Get();
          return true;
        },
        TRecursionMethod::HeadRecursion, direction);
  }

  // The objects of the tree, each behind those below it.
  std::vector<Ref<T>> Flattern(TFlatternOptions options = {}) const {
    std::vector<Ref<T>> flat;
    std::unordered_set<const void*> seen;
    FlatternInto(flat, options, seen);
    return flat;
  }

private:
  void FlatternInto(std::vector<Ref<T>>& flat, TFlatternOptions options,
                    std::unordered_set<const void*>& seen) const {
    const bool unique = options.Contains(TFlatternOption::Unique);
    // Shared children bring nothing new the second time.
    if (!unique || seen.insert(FChildren.get()).second)
      for (auto& child : *FChildren) child->FlatternInto(flat, options, seen);
    if (options.Contains(TFlatternOption::ExcludeRoot) && !GetParent()) return;
    if (!unique || seen.insert(FData.Get()).second) flat.push_back(FData);
  }

  Ref<T> FData;
  WeakRef<TTreeNode> FParent;
  std::shared_ptr<std::vector<TNode>> FChildren = std::make_shared<std::vector<TNode>>();
};

}  // namespace Orvane
