#include "Core/Serialization/StoredProject.h"
#include "Core/Variables/Variable.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Environment.h"

namespace Orvane {

bool TCustomVariable::IsInEnvironment(const TVariableSettings& settings) const {
  return settings.MakeEnv || GetVariableScope() == TVariableScope::vtEnvironment;
}

bool TCustomVariable::IsOfIncludedProject() const {
  if (GetVariableScope() != TVariableScope::vtProject) return false;
  const auto owner = GetVariableNamespace();
  const auto project = owner ? Cast<TStoredProject>(owner->GetProject()) : nullptr;
  return project && project->GetIsIncluded();
}

// Variables of the project are entries of this process's environment, so that all programs have them. Those of a
// group or a target count only for what runs there: two branches may each have one of the same name. Those of an
// included project do both: what comes behind that project gets the latest value.
bool TCustomVariable::HasOwnEntry() const {
  const TVariableScope scope = GetVariableScope();
  return scope == TVariableScope::vtLocal || scope == TVariableScope::vtParameters || IsOfIncludedProject();
}

std::optional<Text> TCustomVariable::GetOwnEntry() const {
  if (!GetMakeEnv() || !HasOwnEntry()) return std::nullopt;
  std::lock_guard lock(FState.Lock);
  return FState.OwnEntry;
}

Text TCustomVariable::GetEntry(const TVariableSettings& settings) const {
  if (auto own = GetOwnEntry()) return *own;
  const bool isGiven = GetVariableScope() == TVariableScope::vtEnvironment;
  return isGiven ? Environment::GetForPrograms(settings.Name) : Environment::Get(settings.Name);
}

// An entry that has the text already isn't written: an empty entry stays, since programs tell it from a
// missing one.
static void SetEnvironment(const Text& name, const Text& text) {
  if (Environment::Has(name) && Environment::Get(name) == text) return;
  if (text.empty()) Environment::Remove(name);
  else Environment::Set(name, text);
}

void TCustomVariable::SetEntry(const TVariableSettings& settings, const Variant& value) const {
  const Text text = value.CanConvertToText() ? value.ToText() : Text();
  const bool isOwn = HasOwnEntry();
  if (!isOwn || IsOfIncludedProject()) SetEnvironment(settings.Name, text);
  if (!isOwn) return;
  Environment::Entries entries;
  Environment::Set(entries, settings.Name, text);  // which raises what no program can be given
  std::lock_guard lock(FState.Lock);
  FState.OwnEntry = text;
}

void TCustomVariable::WriteEntry(const TVariableSettings& settings, const Variant& value) const {
  try {
    SetEntry(settings, value);
  } catch (const Exception& error) {
    throw Exception(Concat({u"Unable to set environment variable ", settings.Name, CrLf, error.Message(), CrLf,
                            u"NOTE : This may indicate that the value is too large to fit in an eviroment "
                            u"variable (the windows error message is uninformative!"}));
  }
}

// Whether programs have no entry for a password: it is empty, or can't be expanded. Who reads it gets it as it
// is written, and so is told what is wrong with it.
bool TCustomVariable::IsMissingPassword(const TVariableSettings& settings) const {
  const bool isPassword = settings.VariableType == TVariableType::btPassword;
  if (!isPassword || !settings.MakeEnv) return false;
  const auto own = GetOwnEntry();
  return own ? own->empty() : !Environment::Has(settings.Name);
}

}  // namespace Orvane
