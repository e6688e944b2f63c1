#include "Core/BuiltInActions/PropertySets/PropertySetActions.h"

#include "Core/ProjectObjects/PropertySetTypeRegistry.h"
#include "Runtime/Numbers.h"

namespace Orvane {
namespace {

constexpr TextView PropertySetHelpPage = u"PropertySets.html";

bool IsOfTheObject(TextView name) { return SameText(name, u"ObjectID") || SameText(name, u"Name"); }

}  // namespace

// ---- Define ----

void TPMPropertySetDefineAction::Describe(ClassBuilder<TPMPropertySetDefineAction>& c) {
  using T = TPMPropertySetDefineAction;
  c.Base<TObjectDefineAction>().StoredAs(u"action.propertyset.define");
  c.Title(u"PropertySet define", u"PropertySetName").HelpPage(4690, PropertySetHelpPage);
  c.Published(u"PropertySetName", &T::GetObjectName, &T::SetObjectName);
  c.Published(u"ExcludedProperties", &T::FExcludedProperties);
  c.Help({u"PropertySetName=The name of the set. Use this name in other actions",
          u"ExcludedProperties=Properties that the set is to go without, one a line"});
}

// The type of its set may come from a package, too.
void TPMPropertySetDefineAction::ReloadFromActionDef() {
  TObjectDefineAction::ReloadFromActionDef();
  if (auto set = Cast<TPMCustomPropertySetObject>(GetObject())) set->ReloadDefinition();
}

void TPMPropertySetDefineAction::Loaded() {
  TObjectDefineAction::Loaded();
  ExcludeProperties();
}

Ref<TProjectObject> TPMPropertySetDefineAction::NewObject() const {
  auto types = PropertySetTypeRegistry();
  return types->CreatePropertySet(types->GetPropertySetTypes().front());
}

void TPMPropertySetDefineAction::ExcludeProperties() {
  if (auto set = Cast<TPMPropertySetObject>(GetObject())) set->GetExcludedProperties().Assign(FExcludedProperties);
}

// ---- What the others have in common ----

void TPropertySetBaseAction::Describe(ClassBuilder<TPropertySetBaseAction>& c) {
  c.Base<TObjectUseAction>().HelpPage(-1, PropertySetHelpPage);
  c.Published(u"PropertySetName", &TPropertySetBaseAction::FObjectName);
  c.Help({u"PropertySetName=The name of the property set"});
}

Text TPropertySetBaseAction::GetFormattedDescription() const {
  const Text purpose = GetPurpose();
  if (purpose.empty()) return Concat({GetActionName(), u" [ ", FObjectName, u" ]"});
  return Concat({u"PropertySet [ ", FObjectName, u" ] ", purpose});
}

std::vector<Text> TPropertySetBaseAction::NamesIn(const TPMPropertySetObject& set) {
  auto names = Split(set.GetPropertyList(), u',');
  std::erase_if(names, [](const Text& name) { return name.empty() || IsOfTheObject(name); });
  return names;
}

static bool CanBeEmpty(const TPMPropertySetObject& set, const Text& name) {
  Text type;
  return set.CanAcceptValue(name, {}, type);
}

void TPropertySetBaseAction::SetProperty(TPMPropertySetObject& set, const Text& name, const Text& written) {
  // A number that a program has written ends in a line break.
  const Text value = CanBeEmpty(set, name) ? written : Text(Trim(written));
  Text type;
  const bool isRefused = !set.CanAcceptValue(name, value, type) && !type.empty() && !value.empty();
  if (isRefused) throw Exception(Concat({u"'", value, u"' is no value for ", name, u", which is of type ", type}));
  set.SetPropertyAsString(name, value);
}

bool TPropertySetBaseAction::CheckHasProperty(const TPMPropertySetObject& set, const Text& name) {
  if (set.HasProperty(name)) return true;
  LogWarning(u"PropertySet ", set.GetName(), u" has no property ", name);
  return false;
}

// ---- Assign ----

void TPropertySetValuesAction::Describe(ClassBuilder<TPropertySetValuesAction>& c) {
  c.Base<TPropertySetBaseAction>();
  c.Published(u"ValuesToSet", &TPropertySetValuesAction::FValuesToSet);
  c.Published(u"SetValuesTo", &TPropertySetValuesAction::FSetValuesTo);
  c.Help({u"ValuesToSet=The properties to set, one a line, such as MajorVersion=True",
          u"SetValuesTo=Their values, in the same order"});
}

bool TPropertySetValuesAction::IsToBeSet(int line) const {
  return TryBool(FValuesToSet.GetValueFromIndex(line)).value_or(false);
}

void TPropertySetValuesAction::SetDefaultValues(TPMPropertySetObject& set) {
  for (int i = 0; i < FValuesToSet.GetCount(); i++) {
    const Text name = FValuesToSet.GetName(i);
    if (!Trim(FValuesToSet[i]).empty() && !TryBool(FValuesToSet.GetValueFromIndex(i)))
      LogWarning(u"\"", FValuesToSet[i], u"\" sets no property: write its name, and =True behind it");
    if (!IsToBeSet(i) || IsOfTheObject(name) || !CheckHasProperty(set, name)) continue;
    const Text written = i < FSetValuesTo.GetCount() ? FSetValuesTo[i] : Text();
    const TExpanded value = Expand(name, written);
    try {
      SetProperty(set, name, value.Value);
    } catch (const Exception& error) {
      LogError(u"Error setting ", name, u" to ", value);
      Fail(MessageOf(error, value.IsSecret()));
    }
    LogInfo(u"Property ", name, u" set to ", value);
    if (value.empty() && (NeedsValues() || !written.empty()) && !CanBeEmpty(set, name))
      LogWarning(name, u" gets no value, so it is ", set.GetPropertyAsString(name));
  }
}

void TPMPropertySetSetValuesAction::Describe(ClassBuilder<TPMPropertySetSetValuesAction>& c) {
  c.Base<TPropertySetValuesAction>().StoredAs(u"action.propertyset.setvalues");
  c.Title(u"PropertySet assign properties").HelpPage(4780, PropertySetHelpPage);
}

bool TPMPropertySetSetValuesAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  int count = 0;
  for (int i = 0; i < FValuesToSet.GetCount(); i++) count += IsToBeSet(i);
  LogInfo(u"Setting ", IntToText(count), u" property values on PropertySet ", set.GetName());
  SetDefaultValues(set);
  return true;
}

// ---- Increment ----

void TPMPropertySetIncAction::Describe(ClassBuilder<TPMPropertySetIncAction>& c) {
  c.Base<TPropertySetBaseAction>().StoredAs(u"action.propertyset.incvalue");
  c.Title(u"PropertySet increment value").HelpPage(4760, PropertySetHelpPage);
  c.Published(u"TheProperty", &TPMPropertySetIncAction::FTheProperty);
  c.Published(u"IncrementBy", &TPMPropertySetIncAction::FIncrementBy).Default();
  c.Help({u"TheProperty=The property, such as BuildVersion",
          u"IncrementBy=What is added to it"});
}

bool TPMPropertySetIncAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  const Text name = ExpandRequired(u"The Property", FTheProperty).Value;
  if (!CheckHasProperty(set, name)) return true;
  const Text current = set.GetPropertyAsString(name);
  const auto number = TryInt32(current);
  if (!number) Fail(u"Error converting property value \"", current, u"\" to integer");
  const Text value = IntToText(int64_t(*number) + FIncrementBy);
  SetProperty(set, name, value);
  LogInfo(u"Property ", name, u" is now ", value);
  return true;
}

// ---- Log ----

void TPMPropertySetLogAction::Describe(ClassBuilder<TPMPropertySetLogAction>& c) {
  c.Base<TPropertySetBaseAction>().StoredAs(u"action.propertyset.logvalues");
  c.Title(u"PropertySet log current values").HelpPage(4770, PropertySetHelpPage);
}

bool TPMPropertySetLogAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  for (const Text& name : NamesIn(set)) LogInfo(u"Property ", name, u" is set to ", set.GetPropertyAsString(name));
  return true;
}

// ---- To Variable ----

void TPMPropertySetToVariableAction::Describe(ClassBuilder<TPMPropertySetToVariableAction>& c) {
  using T = TPMPropertySetToVariableAction;
  c.Base<TPropertySetBaseAction>().StoredAs(u"action.propertyset.tovariable");
  c.Title(u"PropertySet to Variable").HelpPage(4790, PropertySetHelpPage);
  c.Published(u"ChosenProperties", &T::FChosenProperties);
  c.Published(u"PMVariable", &T::FPMVariable);
  c.Published(u"Prefix", &T::FPrefix);
  c.Published(u"Suffix", &T::FSuffix);
  c.Published(u"Separator", &T::FSeparator);
  c.Published(u"PadLength", &T::FPadLength);
  c.Published(u"PadCharacter", &T::FPadCharacter);
  c.Required(u"Pad Character", u"A Pad Character must be specified",
             [](const T& action) { return action.FPadLength.empty() || !action.FPadCharacter.empty(); });
  c.Help({u"ChosenProperties=The properties, one a line",
          u"PMVariable=The variable that gets their values",
          u"Prefix=In front of all",
          u"Suffix=Behind all",
          u"Separator=Between two",
          u"PadLength=How long each value is at least",
          u"PadCharacter=What fills up a shorter one, such as 0"});
}

bool TPMPropertySetToVariableAction::DoPropertySetOperation(TPMPropertySetObject& set) {
  TExpanded text = Expand(u"Prefix", FPrefix);
  const TExpanded separator = Expand(u"Separator", FSeparator), suffix = Expand(u"Suffix", FSuffix);
  const Text padding = Expand(u"Pad Character", FPadCharacter).Value;
  const TExpanded padLength = Expand(u"Pad Length", FPadLength);
  const int32_t length = TryInt32(Trim(padLength.Value)).value_or(-1);
  if (!FPadLength.empty() && length < 0) LogWarning(u"Pad Length is no length, so nothing is padded: ", padLength);
  if (FPMVariable.empty()) Fail(u"PM Variable has not been set");
  if (FChosenProperties.GetCount() == 0) LogWarning(u"No properties are chosen: list them in ChosenProperties");

  for (int i = 0; i < FChosenProperties.GetCount(); i++) {
    if (i > 0) text.Append(separator);
    CheckHasProperty(set, FChosenProperties[i]);
    const Text value = set.GetPropertyAsString(FChosenProperties[i]);
    if (!padding.empty() && length > int64_t(value.size()))
      text.Append(Text(size_t(length) - value.size(), padding[0]));
    text.Append(value);
  }
  text.Append(suffix);
  SetVariable(FPMVariable, text);
  LogInfo(FPMVariable, u" set to ", text);
  return true;
}

}  // namespace Orvane
