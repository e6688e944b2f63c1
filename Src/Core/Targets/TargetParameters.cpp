/*
 * Gives parameters their types, starting values and copies, and keeps them in a namespace of
 * variables. SetParamType changes the type of the parameter and that of the variable together, and
 * Reset uses the parameter type to choose a value when there is no default. The collection works
 * on the variables of its base class and picks out those that are TTargetParameter.
 */
#include "Core/Targets/TargetParameters.h"

#include "Core/Serialization/ObjectCopier.h"

namespace Orvane {

void TTargetParameter::Describe(ClassBuilder<TTargetParameter>& c) {
  c.Base<TCustomVariable>().StoredAs(u"target.arg").OldClassName(u"TPMActionListParameter");
  c.Published(u"Name", &TTargetParameter::GetName, &TTargetParameter::SetName);
  c.Published(u"ParamType", &TTargetParameter::FParamType, &TTargetParameter::SetParamType).Default();
  c.Published(u"ReturnValueTo", &TTargetParameter::FReturnValueTo);
  c.Published(u"DisplayOrder", &TTargetParameter::FDisplayOrder);
  c.Published(u"DefaultValue", &TTargetParameter::GetDefaultValue, &TTargetParameter::SetDefaultValue);
  c.Computed<Variant>(
       u"AsVariant", [](const TTargetParameter& parameter) { return parameter.GetAsVariant(); },
       [](TTargetParameter& parameter, const Variant& value) { parameter.SetAsVariant(value); })
      .NotStored();
  c.Help({u"ReturnValueTo=For designers. The OutVariableName of a target.argvalue gives the value back",
          u"DisplayOrder=Its place in designers",
          u"DefaultValue=What it has when the caller gives it nothing"});
}

void TTargetParameter::SetParamType(TTargetParamType value) {
  using enum TVariableType;
  // Indexed by TTargetParamType, so both orders must agree: paFloat is 2 and gives btDouble. A new
  // member of the enum needs its entry here.
  constexpr TVariableType types[] = {btString, btInteger, btDouble, btBoolean, btDateTime};
  FParamType = value;
  SetVariableType(types[size_t(value)]);
}

Text TTargetParameter::GetEmptyValue() const {
  switch (FParamType) {
    case TTargetParamType::paString: return {};
    case TTargetParamType::paBoolean: return u"false";
    case TTargetParamType::paDateTime: return DateTimeToText(0);
    // paInteger and paFloat end up here.
    default: return u"0";
  }
}

void TTargetParameter::Reset(const TVariableExpansion& expansion) {
  // A paInteger without a default becomes "0" rather than an empty text. With a default of "5" the
  // base class resets it, as it does for paString, whose empty value is itself empty.
  if (const Text empty = GetEmptyValue(); !empty.empty() && GetDefaultValue().empty()) SetAsString(empty);
  else TCustomVariable::Reset(expansion);
}

Ref<IVariable> TTargetParameter::Clone() const {
  auto copy = Make<TTargetParameter>();
  CopyProperties(*this, *copy);
  // Comes second, so it decides wherever both steps copy the same thing.
  copy->CopyFrom(*this);
  return copy;
}

void TTargetParametersCollection::Describe(ClassBuilder<TTargetParametersCollection>& c) {
  c.Base<TVariableNamespace>().StoredAs(u"target.args").OldStoredName(u"actionlist.parameters");
  c.OldClassName(u"TPMActionListParametersCollection");
}

std::vector<Ref<TTargetParameter>> TTargetParametersCollection::ToList() const {
  std::vector<Ref<TTargetParameter>> parameters;
  for (auto& variable : Variables())
    if (auto parameter = Cast<TTargetParameter>(variable)) parameters.push_back(parameter);
  return parameters;
}

// Also null when a variable has the name but is no TTargetParameter.
Ref<TTargetParameter> TTargetParametersCollection::GetParamByName(TextView name) const {
  return Cast<TTargetParameter>(GetVariable(name));
}

Ref<TTargetParameter> TTargetParametersCollection::AddNewParameter(const Text& name) {
  auto parameter = Make<TTargetParameter>();
  parameter->SetName(name);
  AddVariable(parameter);
  return parameter;
}

void TTargetParametersCollection::RemoveParam(const Ref<TTargetParameter>& parameter) {
  // The name decides what is removed, not the object; null is ignored.
  if (parameter) RemoveVariable(parameter->GetName());
}

Ref<TTargetParametersCollection> TTargetParametersCollection::Clone() const {
  auto copy = Make<TTargetParametersCollection>();
  copy->SetName(u"ClonedTargetParameters");
  // ToList leaves out variables of other classes, so the copy lacks them. The parameters are
  // cloned, so that giving them values in the copy doesn't change the originals.
  for (auto& parameter : ToList()) copy->AddVariable(parameter->Clone());
  return copy;
}

void TTargetParametersCollection::AddChildObject(const Ref<TSerializableObject>& child) {
  // A child of another class is ignored, and not handed to the base class either.
  if (auto parameter = Cast<TTargetParameter>(child)) AddExistingParameter(parameter);
}

}  // namespace Orvane
