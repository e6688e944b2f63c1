#include "Core/Actions/Packages/PackageLoadContext.h"

#include "Core/Variables/GlobalNamespaceManager.h"

namespace Orvane {
namespace {

Ref<TVariableNamespace> SystemVariables() {
  return GlobalNamespaceManager()->GetSystemVariableNamespace();
}

}  // namespace

void TPackageLoadContext::RegisterActions(std::initializer_list<TActionRegistration> actions) const {
  auto service = ActionService();
  for (const TActionRegistration& action : actions) {
    const ClassInfo& actionClass = action.ActionClass();
    service->RegisterAction(action.Category, actionClass, action.Icon);
    if (FIsIDE) service->RegisterPropertyPages(actionClass, action.PropertyPages);
  }
}

void TPackageLoadContext::AddSystemVariable(const Text& name, const Text& value,
                                            const Text& description, bool isLiteral) const {
  SystemVariables()->AddVariable({.Name = name,
                                  .GroupName = u"System",
                                  .DefaultValue = value,
                                  .IsLiteral = isLiteral,
                                  .Comment = description});
}

bool TPackageLoadContext::IsSystemVariableDefined(TextView name) const {
  return SystemVariables()->IsVariableDefined(name);
}

}  // namespace Orvane
