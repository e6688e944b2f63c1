/*
 * Gives the nodes of a syntax tree for variable and object expressions their behaviour. Expression
 * nodes pick out their name node as children are added, and a variable expression can later be
 * bound to a descriptor, from which its variable name and scope are then taken.
 */
#include "Core/VarLens/AST.h"

#include "Runtime/Exceptions.h"

namespace Orvane {

Text TVarLensASTNodeBase::ToString() const {
  return EnumInfo::Of<TVarLensASTNodeType>().NameOf(int64_t(GetNodeType()));
}

void TVariableExpressionNode::ChildAdded(TVarLensASTNodeBase& child) {
  if (child.IsType(TVarLensASTNodeType::VariableName)) FNameNode = static_cast<TVariableNameNode*>(&child);
}

// Needs a name node, so a VariableName child must have been added before. Whatever follows that
// child is removed, and the name node then covers the text up to `end`.
void TVariableExpressionNode::Bind(TextView name, const TTextPosition& end,
                                   Ref<IVariableDescriptor> descriptor) {
  RemoveChildrenBehind(*FNameNode);
  FNameNode->SetName(name);
  FNameNode->SetEndTextPosition(end);
  FDescriptor = std::move(descriptor);
}

Text TVariableExpressionNode::GetVariableName() const {
  // Empty until Bind has set a descriptor, even if the name node has a name; GetDisplayText shows
  // that one.
  return FDescriptor ? FDescriptor->GetVariableName() : Text();
}

Text TVariableExpressionNode::GetDisplayText() const {
  constexpr size_t prefix = 2;  // vtProject is shown as "Project"
  Text scope;
  if (FDescriptor)
    scope = EnumInfo::Of<TVariableScope>().NameOf(int64_t(FDescriptor->GetVariableScope())).substr(prefix);
  return Concat(
      {u"Variable : ", FNameNode ? TextView(FNameNode->GetName()) : TextView(), u" Scope    : ", scope});
}

Text TVariableExpressionNode::ToString() const {
  return Concat({TVarLensASTNodeBase::ToString(), u" \"", GetVariableName(), u"\""});
}

void TObjectExpressionNode::ChildAdded(TVarLensASTNodeBase& child) {
  if (child.IsType(TVarLensASTNodeType::ObjectName)) FNameNode = static_cast<TObjectNameNode*>(&child);
}

void TSourceASTNode::ChildAdded(TVarLensASTNodeBase& child) {
  using enum TVarLensASTNodeType;
  if (!child.IsType(VariableExpression) && !child.IsType(ObjectExpression) && !child.IsType(Escaped))
    throw EArgumentException(u"Only variable, object, or escapes can be added to the source node.");
}

}  // namespace Orvane
