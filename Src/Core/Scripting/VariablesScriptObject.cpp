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

enum TVariablesFunction { GetVariable, GetVariableByIndex, GetCount, SetVariable, GetVariableList };
constexpr TextView VariablesFunctions[] = {u"GetVariable", u"GetVariableByIndex", u"GetCount", u"SetVariable",
                                           u"GetVariableList"};

}  // namespace

// ---- By name ----

void TVariableNames::SetVariables(const Ref<TVariableNamespace>& variables) {
  FVariables = variables;
  FNumbers.clear();
  FNames.clear();
}

int TVariableNames::GetIDOfName(TextView name) {
  if (!FVariables || !FVariables->IsVariableDefined(name)) return UnknownName;
  auto [place, isNew] = FNumbers.try_emplace(Text(name), int(FNames.size()));
  if (isNew) FNames.emplace_back(name);
  return FirstVariable + place->second;
}

bool TVariableNames::IsFixed(int id) {
  auto variable = FVariables->ResolveVariable(FNames.at(size_t(id - FirstVariable)));
  return variable && variable->GetVariableScope() == TVariableScope::vtEnvironment;
}

Variant TVariableNames::ValueOf(TextView name) {
  auto variable = FVariables ? FVariables->ResolveVariable(name) : nullptr;
  if (!variable) throw EArgumentException(Concat({u"There is no variable ", name}));
  Variant value = variable->GetAsVariant();
  if (variable->GetIsSecret()) TSecretsInSight::AddMade(value);
  return value;
}

Variant TVariableNames::Invoke(int id, std::span<const Variant> arguments) {
  const Text& name = FNames.at(size_t(id - FirstVariable));
  if (!arguments.empty()) throw EArgumentException(Concat({u"The variable ", name, u" takes no arguments"}));
  return ValueOf(name);
}

void TVariableNames::Put(int id, const Variant& value, std::span<const Variant>) {
  SetValueOf(FNames.at(size_t(id - FirstVariable)), value);
}

bool TVariableNames::TryAppend(int id, const Text& more, size_t limit) {
  if (TSecretsInSight::AreAny()) return false;  // the whole text is searched for them
  const Text& name = FNames.at(size_t(id - FirstVariable));
  const auto variable = FVariables->ResolveVariable(name);
  const auto length = variable ? variable->LengthOfPlainText() : std::nullopt;
  return length && *length + more.size() <= limit && FVariables->AppendToVariable(name, {}, more);
}

void TVariableNames::SetValueOf(TextView name, const Variant& value) {
  if (FVariables->SetVariableValue(name, value, {.IsSecret = TSecretsInSight::AreIn(value)})) return;
  if (auto action = TPMScriptEngine::CurrentAction())
    action->LogWarning(u"There is no variable \"", name, u"\" to write to");
}

// ---- PMVariables ----

int TPMVariablesScriptObject::GetIDOfName(TextView name) {
  const int id = IndexOfText(VariablesFunctions, name);
  if (id < 0) return TVariableNames::GetIDOfName(name);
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
  const auto index = size_t(arguments[0].ToInt());
  if (index >= FAll.size()) throw EArgumentException(u"There is no variable at this index");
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
