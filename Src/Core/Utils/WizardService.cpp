#include "Core/Utils/WizardService.h"

namespace Orvane {
namespace {

Ref<IWizardService>& WizardDesigner() {
  static auto& service = *new Ref<IWizardService>;
  return service;
}

}  // namespace

void TCoreWizardService::SetService(Ref<IWizardService> service) { WizardDesigner() = std::move(service); }

const ClassInfo* TCoreWizardService::GetActionClass(TextView actionName) {
  return WizardDesigner() ? WizardDesigner()->GetActionClass(actionName) : nullptr;
}

int TCoreWizardService::InsertActionsInCurrentList(const std::vector<Ref<TObject>>& actions) {
  return WizardDesigner() ? WizardDesigner()->InsertActionsInCurrentList(actions) : 0;
}

void TCoreWizardService::DefineProjectVariable(TextView name, TextView groupName, TextView defaultValue) {
  if (WizardDesigner()) WizardDesigner()->DefineProjectVariable(name, groupName, defaultValue);
}

void TCoreWizardService::Register(const TWizardClass& wizard) {
  if (WizardDesigner()) WizardDesigner()->RegisterWizardClass(wizard);
}

std::vector<Ref<TObject>> TCoreWizardService::FindActions(const ClassInfo& type) {
  return WizardDesigner() ? WizardDesigner()->GetActionsOfType(type) : std::vector<Ref<TObject>>();
}

void TCoreWizardService::MarkSelectedProjectAsModified() {
  if (WizardDesigner()) WizardDesigner()->MarkSelectedProjectAsModified();
}

}  // namespace Orvane
