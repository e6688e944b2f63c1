#include "Core/VarLens/VariableDescriptors.h"

#include "Core/VarLens/ValueTypes.h"
#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

struct TVariableTypeInReferences {
  TextView Name;
  const TReferenceType& Members;
};

// In the order of TVariableType.
constexpr TVariableTypeInReferences VariableTypesInReferences[] = {
    {u"variant", TextType},  {u"string", TextType},       {u"integer", NumericType},
    {u"float", NumericType}, {u"datetime", DateTimeType}, {u"boolean", BooleanType},
    {u"password", TextType},
};

const TVariableTypeInReferences& TypeInReferences(const IVariable& variable) {
  return VariableTypesInReferences[size_t(variable.GetVariableType())];
}

}  // namespace

Text TVariableDescriptor::GetReturnTypeName() const { return Text(TypeInReferences(*FVariable).Name); }

std::vector<Text> TVariableDescriptor::GetMemberNames() const {
  return MemberNamesOf(TypeInReferences(*FVariable).Members);
}

Ref<TBaseDescriptor> TVariableDescriptor::TryGetMember(TextView name) {
  return FindMember(TypeInReferences(*FVariable).Members, this, name);
}

Variant TVariableDescriptor::GetValue() const {
  switch (FVariable->GetVariableType()) {
    case TVariableType::btInteger:
    case TVariableType::btDouble: return FVariable->GetAsVariant(FExpansion).ToDouble();
    case TVariableType::btDateTime: return FVariable->GetAsVariant(FExpansion).ToDateTime();
    case TVariableType::btBoolean: return FVariable->GetAsVariant(FExpansion).ToBool();
    case TVariableType::btPassword:
    case TVariableType::btVariant:
    case TVariableType::btString: break;
  }
  return FVariable->GetAsString(FExpansion);
}

std::vector<Text> TVariableNamespaceDescriptor::GetMemberNames() const {
  std::vector<Text> names;
  for (const Ref<IVariable>& variable : FVariableNamespace->Variables()) names.push_back(variable->GetName());
  return names;
}

Ref<TBaseDescriptor> TVariableNamespaceDescriptor::TryGetMember(TextView name) {
  Ref<IVariable> variable = FVariableNamespace->GetVariable(name);
  return variable ? Make<TVariableDescriptor>(variable, FExpansion) : nullptr;
}

Variant TVariableNamespaceDescriptor::GetValue() const {
  throw Exception(u"Namespace does not have a value.");
}

}  // namespace Orvane
