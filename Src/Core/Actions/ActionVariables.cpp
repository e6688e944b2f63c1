#include "Core/Actions/Action.h"
#include "Core/Actions/ActionProject.h"
#include "Core/Actions/Complaints.h"
#include "Core/Serialization/StoredProject.h"
#include "Core/Utils/HostHooks.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Variables/VariableLists.h"
#include "Core/VarLens/ExpressionExpander.h"
#include "Runtime/Numbers.h"

#include <algorithm>

namespace Orvane {

// A value whose variable can't be written doesn't fail the work, but gives a warning.
static void WarnUnless(bool isWritten, TPMAction& action, TextView name) {
  if (!isWritten && !name.empty()) action.LogWarning(u"There is no variable \"", name, u"\" to write to");
}

// ---- Variables ----

Ref<IVariable> TPMAction::ResolveVariable(TextView name) const {
  auto variables = name.empty() ? nullptr : GetVariableNameSpace();
  return variables ? variables->ResolveVariable(name) : nullptr;
}

bool TPMAction::IsVariableDefined(TextView name) const { return bool(ResolveVariable(name)); }

Variant TPMAction::GetVariableValue(TextView name) const {
  if (auto own = GetLocalVariableValue(name)) return *own;
  auto variable = ResolveVariable(name);
  return variable ? variable->GetAsVariant() : Text();
}

Text TPMAction::GetVariableAsString(TextView name) const {
  if (auto own = GetLocalVariableValue(name)) return own->ToText();
  auto variable = ResolveVariable(name);
  TVariableAntiRecursion antiRecursion;
  return variable ? variable->GetAsString({antiRecursion}) : Text();
}

Text TPMAction::GetVariableDefaultValue(TextView name) const {
  auto variable = ResolveVariable(name);
  return variable ? variable->GetDefaultValue() : Text();
}

void TPMAction::SetVariableDefaultValue(TextView name, const Text& value) {
  if (auto variable = ResolveVariable(name)) variable->SetDefaultValue(value);
}

TVariableType TPMAction::GetVariableType(TextView name) const {
  auto variable = ResolveVariable(name);
  return variable ? variable->GetVariableType() : TVariableType::btVariant;
}

void TPMAction::SetVariable(TextView name, const Variant& value, const TValueTraits& traits) {
  auto variables = GetVariableNameSpace();
  WarnUnless(variables && variables->SetVariableValue(name, value, traits), *this, name);
}

void TPMAction::AppendToVariable(TextView name, const Text& separator, const TExpanded& value) {
  auto variables = GetVariableNameSpace();
  WarnUnless(variables && variables->AppendToVariable(name, separator, value.Value, value.Traits()), *this, name);
}

TValueTraits TPMAction::GetVariableTraits(TextView name) const {
  auto variable = ResolveVariable(name);
  return variable ? variable->GetTraits() : TValueTraits();
}

bool TPMAction::GetIsInteractive() const {
  return TryBool(GetVariableAsString(u"ISINTERACTIVEBUILD")).value_or(false);
}

TVariableList TPMAction::VisibleVariables() const {
  auto variables = GetVariableNameSpace();
  return variables ? variables->AllVariables() : TVariableList();
}

void TPMAction::GetVariablesList(TStrings& list, bool updatableOnly, TVariableScopes updatableScopes,
                                 bool includeTypeInfo, TVariableTypes typeFilter) {
  list.Clear();
  AddVariableNames(list, VisibleVariables(), {updatableOnly, updatableScopes, typeFilter}, includeTypeInfo);
}

void TPMAction::GetDateTimeVariables(TStrings& list, bool updatableOnly) const {
  AddVariableNames(list, VisibleVariables(),
                   {.UpdatableOnly = updatableOnly, .Types = {TVariableType::btDateTime}});
}

void TPMAction::GetVariablesNameDefaultValuePairs(TStrings& list) {
  ListVariableValues(list, VisibleVariables());
}

// ---- Expansion ----

TExpanded TPMAction::ExpandWith(const TExpressionExpanderOptions& options, const Text& value,
                                bool raise) const {
  if (value.empty()) return {};
  Text text = ActionExpandExpression(value);
  if (!MayHoldReferences(text)) return TExpanded(text);  // before project and variables are sought
  auto variables = GetVariableNameSpace();
  if (!variables) variables = Make<TVariableNamespace>();
  return ExpandReferences(text, Cast<IReferableProject>(GetRootObject()), variables, raise, options);
}

TExpanded TPMAction::ExpandText(const Text& value, bool raise) const { return ExpandWith({}, value, raise); }

Text TPMAction::ExpandExpressionDefaults(const Text& value, bool raise) const {
  return ExpandWith({.UseDefaults = true}, value, raise).Value;
}

TExpanded TPMAction::Expand(TextView setting, const Text& value) const {
  return TryOrFail(Concat({u"Error expanding ", setting, u" : "}), [&] { return ExpandText(value); });
}

TExpanded TPMAction::ExpandCommandLine(TextView setting, const Text& value, bool isForShell) const {
  using enum TValuesInQuotes;
  return TryOrFail(Concat({u"Error expanding ", setting, u" : "}), [&] {
    return ExpandWith({.ValuesInQuotes = isForShell ? AreEscapedForShell : AreEscaped}, value, true);
  });
}

TExpanded TPMAction::ExpandRequired(TextView setting, const Text& value) const {
  TExpanded expanded = Expand(setting, value);
  if (expanded.empty()) Fail(setting, u" is empty");
  return expanded;
}

bool TPMAction::TryExpandExpression(TextView setting, TextView value, Text& expanded, bool failIfBlank) {
  try {
    const Text text(value);
    expanded = (failIfBlank ? ExpandRequired(setting, text) : Expand(setting, text)).Value;
    return true;
  } catch (const EFailAction& failure) {
    LogError(failure.Message());
    return false;
  }
}

Text TPMAction::ExpandExpressionFromScript(std::span<const Variant> arguments) const {
  if (arguments.empty() || arguments.size() > 2) return {};
  const TExpanded text = ExpandText(arguments[0].ToText(), arguments.size() == 1 || arguments[1].ToBool());
  if (text.IsSecret()) TSecretsInSight::AddMade(text.Value);
  return text.Value;
}

TVariableExpanderFunc TPMAction::GetVariableExpander() const {
  return [this](bool useDefaults, const Ref<TVariableNamespace>& variables,
                TVariableAntiRecursion& antiRecursion, const Text& value, bool raise) {
    return ExpandReferences(ActionExpandExpression(value), Cast<IReferableProject>(GetRootObject()), variables,
                            raise, {.UseDefaults = useDefaults}, &antiRecursion)
        .Value;
  };
}

// ---- Secrets ----

TCryptoAlgorithm TPMAction::GetProjectCryptoAlgorithm() const {
  auto project = Cast<TStoredProject>(GetRootObject());
  if (!project) throw Exception(u"Only a project says how secrets are enciphered");
  return project->GetCryptoAlgorithm();
}

Text TPMAction::EncryptString(const Text& value, const Text& key) const {
  if (value.empty()) return {};
  auto algorithm = GetProjectCryptoAlgorithm();
  return key.empty() ? TCryptoUtils::EncryptString(algorithm, value)
                     : TCryptoUtils::EncryptStringWithKey(algorithm, value, key);
}

Text TPMAction::DecryptString(const Text& value, const Text& key) const {
  if (value.empty()) return {};
  auto algorithm = GetProjectCryptoAlgorithm();
  return key.empty() ? TCryptoUtils::DecryptString(algorithm, value)
                     : TCryptoUtils::DecryptStringWithKey(algorithm, value, key);
}

// ---- Between runs ----

void TPMAction::RegisterDynamicProperty(TextView name) {
  const Property* property = GetClass().FindProperty(name);
  if (!property || !property->IsPublished())
    throw Exception(Concat({u"Cannot register dynamic property ", name, u". Property does not exist."}));
  if (std::ranges::find(FDynamicProperties, property) == FDynamicProperties.end())
    FDynamicProperties.push_back(property);
}

void TPMAction::UnRegisterDynamicProperty(TextView name) {
  std::erase(FDynamicProperties, GetClass().FindProperty(name));
}

bool TPMAction::SaveDynamicProperties() {
  for (const Property* property : FDynamicProperties) {
    Text description = property == FDynamicProperties.front() ? GetDescription() : Text();
    if (PersistValue(description, property->Name(), property->GetText(*this))) continue;
    LogError(Concat(
        {u"Unable to persist property : ", property->Name(), u" : The action has no ID in a project"}));
    return false;
  }
  return true;
}

void TPMAction::LoadDynamicProperties() {
  for (const Property* property : FDynamicProperties)
    property->SetText(*this, RetrieveValue(property->Name(), property->GetText(*this)));
}

bool TPMAction::PersistValue(const Text& description, const Text& name, const Text& value) {
  auto project = GetProject();
  if (!project) return false;
  if (!FHasLastingID) return true;  // nobody would read it again, which was told when the project was loaded
  if (!description.empty())
    project->ProjectInfoActionPersistValue(GetIDInFile(), u"Description", description);
  project->ProjectInfoActionPersistValue(GetIDInFile(), name, value);
  return true;
}

Text TPMAction::RetrieveValue(const Text& name, const Text& defaultValue) const {
  auto project = GetProject();
  Text stored = project ? project->ProjectInfoActionRetrieveValue(GetIDInFile(), name) : Text();
  return stored.empty() ? defaultValue : stored;
}

void TPMAction::BeforeDeletion() {
  if (auto project = GetProject()) project->ProjectInfoActionClearPersistValues(GetIDInFile());
}

}  // namespace Orvane
