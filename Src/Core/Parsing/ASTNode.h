#pragma once

#include "Core/Parsing/TextPosition.h"

#include <concepts>
#include <memory>

namespace Orvane {

// The base of the nodes of a syntax tree. `Type` enumerates what a node can be; `Node` is the class that
// derives from this one and that all nodes of the tree have in common. A node owns its children.
template <class Type, class Node>
class TASTNodeBase {
public:
  using Children = std::vector<std::unique_ptr<Node>>;

  explicit TASTNodeBase(Type type) : FNodeType(type) {}
  TASTNodeBase(const TASTNodeBase&) = delete;
  TASTNodeBase& operator=(const TASTNodeBase&) = delete;
  virtual ~TASTNodeBase() = default;

  Type GetNodeType() const { return FNodeType; }
  bool IsType(Type type) const { return FNodeType == type; }
  virtual Text GetDisplayText() const { return {}; }  // for tree views
  virtual Text ToString() const { return {}; }

  Node* GetParentNode() const { return FParentNode; }
  bool GetIsRoot() const { return !FParentNode; }
  const Children& GetChildNodes() const { return FChildNodes; }
  int GetChildNodeCount() const { return int(FChildNodes.size()); }
  // Makes a child, the last one.
  template <std::derived_from<Node> Child, class... Arguments>
  Child& Add(const TTextPositionRange& range, Arguments&&... arguments) {
    auto child = std::make_unique<Child>(std::forward<Arguments>(arguments)...);
    Child& added = *child;
    added.FParentNode = static_cast<Node*>(this);
    added.FTextPositionRange = range;
    FChildNodes.push_back(std::move(child));
    ChildAdded(added);
    return added;
  }

  const TTextPositionRange& GetTextPositionRange() const { return FTextPositionRange; }
  TTextRange GetTextRange() const { return FTextPositionRange.GetTextRange(); }
  int GetLength() const { return GetTextRange().GetLength(); }
  const TTextPosition& GetStartTextPosition() const { return FTextPositionRange.Start; }
  const TTextPosition& GetEndTextPosition() const { return FTextPositionRange.End; }
  void SetStartTextPosition(const TTextPosition& position) { FTextPositionRange.Start = position; }
  void SetEndTextPosition(const TTextPosition& position) { FTextPositionRange.End = position; }
  bool Contains(int offset) const { return GetTextRange().Contains(offset); }
  bool IntersectsWith(int offset) const { return GetTextRange().IntersectsWith(offset); }

  Node* FindAncestor(Type type) const {
    Node* node = FParentNode;
    while (node && !node->IsType(type)) node = node->GetParentNode();
    return node;
  }
  // The first child at an offset. The searches below follow that child alone.
  Node* FindNode(int offset) const {
    for (auto& child : FChildNodes)
      if (child->Contains(offset)) return child.get();
    return nullptr;
  }
  Node* FindNodeRecursive(int offset) const {  // the innermost node
    Node* found = nullptr;
    for (Node* node = FindNode(offset); node; node = node->FindNode(offset)) found = node;
    return found;
  }
  Node* FindDescendant(int offset, Type type) const {  // the innermost node of a type
    Node* found = nullptr;
    for (Node* node = FindNode(offset); node; node = node->FindNode(offset))
      if (node->IsType(type)) found = node;
    return found;
  }

protected:
  // Keeps an eye on new children; it may refuse one by raising.
  virtual void ChildAdded(Node&) {}
  void RemoveChildrenBehind(const Node& child) {
    while (!FChildNodes.empty() && FChildNodes.back().get() != &child) FChildNodes.pop_back();
  }

private:
  Type FNodeType;
  Node* FParentNode = nullptr;
  Children FChildNodes;
  TTextPositionRange FTextPositionRange;
};

}  // namespace Orvane
