#pragma once

#include "Core/Parsing/ASTNode.h"
#include "Core/VarLens/Interfaces.h"

namespace Orvane {

// The tree of a text with references. `Source` has a child for each reference and each escape; the plain text
// between them has none. What stands below a reference, in the order in which it is written:
//
//   VariableExpression   VariableNamespace if there is one, VariableName, FunctionExpression for each method
//   ObjectExpression     ObjectName, ObjectProperty or FunctionExpression for each member
//   FunctionExpression   Parameter for each argument
//   Parameter            its pieces: Literal, Escaped, VariableExpression, ObjectExpression
class TVarLensASTNodeBase : public TASTNodeBase<TVarLensASTNodeType, TVarLensASTNodeBase> {
public:
  using TASTNodeBase::TASTNodeBase;
  // A reference that couldn't be read; its text stays as it is written.
  bool GetIsInvalid() const { return FIsInvalid; }
  void SetIsInvalid(bool value) { FIsInvalid = value; }
  bool GetHasChildren() const { return GetChildNodeCount() > 0; }
  Text ToString() const override;  // the name of the type

private:
  bool FIsInvalid = false;
};

class TLiteralNode : public TVarLensASTNodeBase {
public:
  explicit TLiteralNode(TextView literal)
      : TVarLensASTNodeBase(TVarLensASTNodeType::Literal), FStringLiteral(literal) {}
  const Text& GetStringLiteral() const { return FStringLiteral; }

private:
  Text FStringLiteral;
};

class TEscapedNode : public TVarLensASTNodeBase {
public:
  explicit TEscapedNode(TextView value)
      : TVarLensASTNodeBase(TVarLensASTNodeType::Escaped), FUnEscapedValue(value) {}
  const Text& GetUnEscapedValue() const { return FUnEscapedValue; }  // what the escape stands for

private:
  Text FUnEscapedValue;
};

class TNameNode : public TVarLensASTNodeBase {
public:
  TNameNode(TVarLensASTNodeType type, TextView name) : TVarLensASTNodeBase(type), FName(name) {}
  const Text& GetName() const { return FName; }
  void SetName(TextView name) { FName = name; }

private:
  Text FName;
};

// A name with its meaning.
template <class Descriptor>
class TDescribedNameNode : public TNameNode {
public:
  TDescribedNameNode(TVarLensASTNodeType type, TextView name, Ref<Descriptor> descriptor)
      : TNameNode(type, name), FDescriptor(std::move(descriptor)) {}
  const Ref<Descriptor>& GetDescriptor() const { return FDescriptor; }

private:
  Ref<Descriptor> FDescriptor;
};

// A node class whose objects are all of one type.
template <TVarLensASTNodeType Type, class Base = TVarLensASTNodeBase>
class TNodeOfType : public Base {
public:
  template <class... Arguments>
  explicit TNodeOfType(Arguments&&... arguments) : Base(Type, std::forward<Arguments>(arguments)...) {}
};

using TNamespaceNode = TNodeOfType<TVarLensASTNodeType::VariableNamespace, TNameNode>;
using TVariableNameNode = TNodeOfType<TVarLensASTNodeType::VariableName, TNameNode>;
using TObjectNameNode = TNodeOfType<TVarLensASTNodeType::ObjectName, TDescribedNameNode<TBaseDescriptor>>;
using TObjectPropertyNode = TNodeOfType<TVarLensASTNodeType::ObjectProperty, TDescribedNameNode<TBaseDescriptor>>;
using TFunctionExpressionNode =
    TNodeOfType<TVarLensASTNodeType::FunctionExpression, TDescribedNameNode<IFunctionDescriptor>>;
using TParameterNode = TNodeOfType<TVarLensASTNodeType::Parameter>;

class TVariableExpressionNode : public TVarLensASTNodeBase {
public:
  TVariableExpressionNode() : TVarLensASTNodeBase(TVarLensASTNodeType::VariableExpression) {}

  // Takes the whole name, and its variable if there is one. Parts that were read as methods of a shorter name
  // belong to this name.
  void Bind(TextView name, const TTextPosition& end, Ref<IVariableDescriptor> descriptor);

  const TVariableNameNode* GetNameNode() const { return FNameNode; }
  const Ref<IVariableDescriptor>& GetDescriptor() const { return FDescriptor; }
  Ref<IVariable> GetVariable() const { return FDescriptor ? FDescriptor->Variable() : nullptr; }
  Text GetVariableName() const;
  // Whether references in the variable's value are expanded too; a "!" before the name prevents it.
  bool GetExpandExpression() const { return FExpandExpression; }
  void SetExpandExpression(bool value) { FExpandExpression = value; }
  Text GetDisplayText() const override;
  Text ToString() const override;

protected:
  void ChildAdded(TVarLensASTNodeBase& child) override;

private:
  TVariableNameNode* FNameNode = nullptr;
  Ref<IVariableDescriptor> FDescriptor;
  bool FExpandExpression = true;
};

class TObjectExpressionNode : public TVarLensASTNodeBase {
public:
  TObjectExpressionNode() : TVarLensASTNodeBase(TVarLensASTNodeType::ObjectExpression) {}
  const TObjectNameNode* GetNameNode() const { return FNameNode; }
  Text GetName() const { return FNameNode ? FNameNode->GetName() : Text(); }

protected:
  void ChildAdded(TVarLensASTNodeBase& child) override;

private:
  TObjectNameNode* FNameNode = nullptr;
};

class TSourceASTNode : public TVarLensASTNodeBase {
public:
  TSourceASTNode() : TVarLensASTNodeBase(TVarLensASTNodeType::Source) {}

protected:
  void ChildAdded(TVarLensASTNodeBase& child) override;
};

}  // namespace Orvane
