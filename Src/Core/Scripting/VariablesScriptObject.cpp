/*
 * Lets scripts read and write variables as members of an object. GetIDOfName turns a name into an
 * ID, and the other calls take that ID and look the variable up again by the name kept under it.
 * IDs from FirstVariable up stand for variables, lower ones for the functions of PMVariables. Put
 * and TryAppend share a mark on each name that says which state of its text was searched for which
 * secrets, so that a growing text isn't searched as a whole each time.
 */
#include "Core/Scripting/VariablesScriptObject.h"

#include "Core/Actions/Action.h"
#include "Core/Scripting/ScriptEngine.h"
#include "Core/Utils/SecretsInSight.h"
#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Exceptions.h"
#include "Runtime/NameSearch.h"

#include <algorithm>

namespace Orvane {
namespace {

// GetIDOfName returns an index into VariablesFunctions as the ID, so both lists must keep the same
// order.
enum TVariablesFunction { GetVariable, GetVariableByIndex, GetCount, SetVariable, GetVariableList };
constexpr TextView VariablesFunctions[] = {u"GetVariable", u"GetVariableByIndex", u"GetCount", u"SetVariable",
                                           u"GetVariableList"};

}  // namespace

// ---- By name ----

void TVariableNames::SetVariables(const Ref<TVariableNamespace>& variables) {
  FVariables = variables;
  // IDs handed out before are void from here on: Named throws for them, or finds another name once
  // new ones are numbered.
  FNumbers.clear();
  FNamed.clear();
}

int TVariableNames::GetIDOfName(TextView name) {
  if (!FVariables || !FVariables->IsVariableDefined(name)) return UnknownName;
  // The first name gets 1000, the next 1001, and a name asked for again keeps its number.
  auto [place, isNew] = FNumbers.try_emplace(Text(name), int(FNamed.size()));
  if (isNew) FNamed.push_back({.Name = Text(name)});
  return FirstVariable + place->second;
}

bool TVariableNames::IsFixed(int id) {
  auto variable = FVariables->ResolveVariable(Named(id).Name);
  return variable && variable->GetVariableScope() == TVariableScope::vtEnvironment;
}

Variant TVariableNames::ValueOf(TextView name) {
  auto variable = FVariables ? FVariables->ResolveVariable(name) : nullptr;
  if (!variable) throw EArgumentException(Concat({u"There is no variable ", name}));
  Variant value = variable->GetAsVariant();
  // Made known before the script gets the value, so that SetValueOf can recognise the secret in
  // what the script writes.
  if (variable->GetIsSecret()) TSecretsInSight::AddMade(value);
  return value;
}

Variant TVariableNames::Invoke(int id, std::span<const Variant> arguments) {
  const Text& name = Named(id).Name;
  if (!arguments.empty()) throw EArgumentException(Concat({u"The variable ", name, u" takes no arguments"}));
  return ValueOf(name);
}

std::optional<TPlainText> TVariableNames::PlainText(const Text& name, size_t lengthOfEnd) const {
  const auto variable = FVariables->ResolveVariable(name);
  return variable ? variable->GetPlainText(lengthOfEnd) : std::nullopt;
}

uint64_t TVariableNames::ChangeOfText(int id) { return PlainText(Named(id).Name).value_or(TPlainText()).Change; }

void TVariableNames::Put(int id, const Variant& value, std::span<const Variant>) {
  TNamed& named = Named(id);
  if (!TSecretsInSight::AreAny()) return SetValueOf(named.Name, value);
  const uint64_t secrets = TSecretsInSight::Changes(), before = ChangeOfText(id);
  SetValueOf(named.Name, value);
  // Only a rise by exactly one shows that nothing but this write changed the text: from 7 to 8
  // sets the mark, from 7 to 9 doesn't.
  if (ChangeOfText(id) == before + 1) named.SearchedText = before + 1, named.SearchedFor = secrets;
}

// Where secrets are known, only what is new is searched for them.
bool TVariableNames::TryAppend(int id, const Text& more, size_t limit) {
  TNamed& named = Named(id);
  const uint64_t secrets = TSecretsInSight::Changes();
  // A secret that spans the border between old and new text can't begin further back than the
  // longest secret is long, so this much of the end is enough.
  const auto text = PlainText(named.Name, TSecretsInSight::Longest());
  if (!text || text->Length + more.size() > limit) return false;
  if (TSecretsInSight::AreAny()) {
    // The old text counts as searched only if neither it nor the known secrets have changed since
    // the mark was set.
    if (text->Change != named.SearchedText || secrets != named.SearchedFor) return false;
    if (TSecretsInSight::AreIn(text->End + more)) return false;
    // Counts the change that the append makes, so that the next append finds the mark still valid.
    named.SearchedText++;
  }
  return FVariables->AppendToVariable(named.Name, {}, more);
}

void TVariableNames::SetValueOf(TextView name, const Variant& value) {
  // A missing variable doesn't stop the script; it gives a warning, if an action is running that
  // can log it.
  if (FVariables->SetVariableValue(name, value, {.IsSecret = TSecretsInSight::AreIn(value)})) return;
  if (auto action = TPMScriptEngine::CurrentAction())
    action->LogWarning(u"There is no variable \"", name, u"\" to write to");
}

// ---- PMVariables ----

int TPMVariablesScriptObject::GetIDOfName(TextView name) {
  // The functions come first, so a variable with the name of one can be reached only through
  // GetVariable and SetVariable.
  const int id = IndexOfText(VariablesFunctions, name);
  if (id < 0) return TVariableNames::GetIDOfName(name);
  // The list is taken when the name is looked up, not when the function is called. Invoke then
  // counts and indexes this same list, which leaves out the environment.
  if ((id == GetVariableByIndex || id == GetCount) && Variables()) {
    using enum TVariableScope;
    FAll.clear();
    for (auto& variable : Variables()->AllVariables({vtLocal, vtParameters, vtProject}))
      FAll.push_back(variable->GetName());
  }
  return id;
}

ScriptMember TPMVariablesScriptObject::KindOf(int id) {
  return id < FirstVariable ? ScriptMember::Method : ScriptMember::Value;
}

Variant TPMVariablesScriptObject::Invoke(int id, std::span<const Variant> arguments) {
  if (id >= FirstVariable) return TVariableNames::Invoke(id, arguments);
  if (id == GetCount) return int32_t(FAll.size());
  if (id == GetVariableList) return ListNames();
  if (id == SetVariable) {
    if (arguments.size() != 2) throw EArgumentException(u"SetVariable takes a name and a value");
    if (Variables()) SetValueOf(arguments[0].ToText(), arguments[1]);
    return {};
  }
  if (arguments.size() != 1) throw EArgumentException(Concat({VariablesFunctions[id], u" takes one argument"}));
  if (id == GetVariable) return ValueOf(arguments[0].ToText());
  // A negative index becomes a huge size_t, so the one comparison below refuses it too.
  const auto index = size_t(arguments[0].ToInt());
  if (index >= FAll.size()) throw EArgumentException(u"There is no variable at this index");
  // This is the name of the variable; its value takes a further call of GetVariable.
  return FAll[index];
}

Text TPMVariablesScriptObject::ListNames() const {
  Text names;
  if (Variables())
    for (auto& variable : Variables()->AllVariables({})) names.append(variable->GetName()).append(CrLf);
  return names;
}

void TPMVariablesScriptObject::Put(int id, const Variant& value, std::span<const Variant> indexes) {
  if (id < FirstVariable) throw EArgumentException(u"The member cannot be assigned to");
  TVariableNames::Put(id, value, indexes);
}

}  // namespace Orvane
