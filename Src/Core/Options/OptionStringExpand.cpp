#include "Core/Options/OptionStringExpand.h"

#include "Core/Variables/GlobalNamespaceManager.h"
#include "Core/Variables/VariableLists.h"
#include "Core/VarLens/ExpressionExpander.h"

namespace Orvane {
namespace {

// Copies, so that no run sees what an expansion does to them.
struct GlobalVariables {
  Ref<TGlobalVariablesNamespaceManager> Service = GlobalNamespaceManager();
  Ref<TVariableNamespace> Environment = Service->GetEnvironmentVariableNamespace()->ThreadSafeClone();
  Ref<TVariableNamespace> System = Service->GetSystemVariableNamespace()->ThreadSafeClone();
  GlobalVariables() { System->SetParentNamespace(Environment); }
};

}  // namespace

Text TOptionStringExpand::ExpandString(const Text& s, bool raiseExceptions) {
  if (s.empty()) return {};
  return ExpandReferences(s, nullptr, GlobalVariables().System, raiseExceptions).Value;
}

Text TOptionStringExpand::ExpandStringWithDefaultValues(const Text& s, bool raiseExceptions) {
  if (s.empty()) return {};
  return ExpandReferences(s, nullptr, GlobalVariables().System, raiseExceptions, {.UseDefaults = true}).Value;
}

void TOptionStringExpand::GetVariablesList(TStrings& list, bool updatableOnly,
                                           TVariableScopes updatableScopes, bool includeTypeInfo,
                                           TVariableTypes typeFilter) {
  AddVariableNames(list, GlobalVariables().System->AllVariables(), {updatableOnly, updatableScopes, typeFilter},
                   includeTypeInfo);
}

void TOptionStringExpand::GetVariablesNameDefaultValuePairs(TStrings& list) {
  TStrings pairs;
  pairs.SetSorted(true);
  for (const Ref<IVariable>& variable : GlobalVariables().System->AllVariables())
    pairs.Add(Concat({variable->GetName(), u"=", variable->GetDefaultValue()}));
  list.Assign(pairs);
}

}  // namespace Orvane
