#pragma once

#include "Core/VarLens/Descriptor.h"

namespace Orvane {

enum class TVarLensASTNodeType {
  Source, ObjectExpression, ObjectName, ObjectProperty, CollectionExpression, CollectionIndex,
  VariableNamespace, VariableExpression, VariableName, FunctionExpression, Parameter, Literal,
  SingleQuotedText, DoubleQuotedText, Escaped, Unknown
};
inline void Describe(EnumBuilder<TVarLensASTNodeType>& e) {
  e.Members(
      u"Source ObjectExpression ObjectName ObjectProperty CollectionExpression CollectionIndex "
      u"VariableNamespace VariableExpression VariableName FunctionExpression Parameter Literal "
      u"SingleQuotedText DoubleQuotedText Escaped Unknown");
}

enum class TVariableReferenceScope { Local, Project, User, Application, Environment };

// Forms of references that are plain text; within the arguments of a call both are always read.
struct TVarLensParserOptions {
  bool IgnoreDollarExpressions = false;
  bool IgnorePercentExpressions = false;
};

// Tells the parser what the names of a reference mean, one step after the other. Each answers with nothing
// for a name that it doesn't find, and then everything is as it was before.
class IObjectTypeResolver {
public:
  virtual ~IObjectTypeResolver() = default;

  // The first name. `kind` is what its place suggests and what is tried first (VariableNamespace, VariableName
  // or Unknown), and then what the name is: ObjectName, VariableNamespace or VariableName.
  virtual Ref<TBaseDescriptor> Resolve(TextView name, TVarLensASTNodeType& kind) = 0;
  // A variable by its whole name; after a namespace from there outward, never inward.
  virtual Ref<IVariableDescriptor> ResolveVariable(TextView name) = 0;
  // A member of the object, member or variable that was found last.
  virtual Ref<TBaseDescriptor> ResolveMember(TextView name) = 0;

  // Around each reference, which begins with nothing found: one may stand in a parameter of another.
  virtual void PushState() = 0;
  virtual void PopState() = 0;
};

}  // namespace Orvane
