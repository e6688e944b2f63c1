#include "Core/Variables/VariableLists.h"

#include "Core/Variables/Expanded.h"
#include "Runtime/Exceptions.h"

namespace Orvane {
namespace {

bool IsChosen(const IVariable& variable, const TVariableChoice& choice) {
  using enum TVariableScope;
  if (!choice.Types.IsEmpty() && !choice.Types.Contains(variable.GetVariableType())) return false;
  if (!choice.UpdatableOnly) return true;
  auto scopes = choice.UpdatableScopes.IsEmpty()
                    ? TVariableScopes{vtLocal, vtParameters, vtProject, vtEnvironment}
                    : choice.UpdatableScopes;
  return !variable.GetIsMacro() && scopes.Contains(variable.GetVariableScope());
}

Text ValueToShow(const IVariable& variable) {
  Text value;
  try {
    value = variable.GetAsString();
    if (value.empty() && !variable.GetIsMacro()) value = variable.GetDefaultValue();
  } catch (const Exception&) {
    value = variable.GetDefaultValue();  // a macro that can't be expanded doesn't keep the others from the list
  }
  return variable.GetIsSecret() ? Text(cHiddenSecret) : value;  // a macro knows only now
}

}  // namespace

void AddVariableNames(TStrings& list, const TVariableList& variables, const TVariableChoice& choice,
                      bool includeTypeInfo) {
  for (auto& variable : variables) {
    if (!IsChosen(*variable, choice)) continue;
    Text name = variable->GetName();
    list.Add(includeTypeInfo
                 ? Concat({name, u"=", ValueType<TVariableType>::ToText(variable->GetVariableType())})
                 : name);
  }
}

void ListVariableValues(TStrings& list, const TVariableList& variables) {
  TStrings sorted;
  sorted.SetSorted(true);
  for (auto& variable : variables) sorted.Add(Concat({variable->GetName(), u"=", ValueToShow(*variable)}));
  list.Assign(sorted);
}

}  // namespace Orvane
