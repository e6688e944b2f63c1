/*
 * Sets one compiler version on the Delphi compiler and resource compiler actions that the wizard
 * service returns. It collects both kinds first, shows their numbers in a dialog with a list of
 * versions, and changes them only after the dialog is confirmed. The project is marked as modified
 * last.
 */
#include "PlugIns/DelphiPackage/Compiler/ChangeVersionWizard.h"

#include "Forms/Dialog.h"
#include "PlugIns/DelphiPackage/Compiler/CompilerAction.h"
#include "PlugIns/DelphiPackage/Resources/ResourceCompiler.h"
#include "PlugIns/DelphiPackage/Settings/CompilerChoices.h"
#include "Runtime/Numbers.h"

namespace Orvane::Delphi {

void TDelphiChangeCompilerVersionWizard::Execute() {
  const auto compilers = TCoreWizardService::GetActionsOfType<TDelphiCompilerAction>();
  const auto resourceCompilers = TCoreWizardService::GetActionsOfType<TBorlandResourceCompilerAction>();
  const bool hasActions = !compilers.empty() || !resourceCompilers.empty();

  auto dialog = Make<TDialog>(u"Change Delphi Compiler Version");
  dialog->Add(TControlKind::Note,
              u"Change the Delphi compiler version on all Delphi actions in the selected project. ");
  dialog->Add(TControlKind::Note, u"Delphi actions found : " + IntToText(int64_t(compilers.size())));
  dialog->Add(TControlKind::Note,
              u"Resource  Compiler actions found : " + IntToText(int64_t(resourceCompilers.size())));
  TControl& version = dialog->Add(TControlKind::List, u"New Compiler Version");
  version.IsEnabled = hasActions;
  // Without actions the list gets one empty entry, so that the index below is still valid: 1 - 1 =
  // 0. Otherwise the last choice is preselected.
  const auto choices = hasActions ? DelphiChoices() : TCompilerChoices{{{}, 0}};
  std::vector<Text> titles;
  for (auto& [title, number] : choices) titles.push_back(title);
  version.SetItems(std::move(titles));
  version.SetItemIndex(int32_t(choices.size()) - 1);
  // Confirming the dialog changes nothing if there are no actions or no version is selected.
  if (!ShowDialog(*dialog) || !hasActions || version.GetItemIndex() < 0) return;

  const int64_t chosen = choices[size_t(version.GetItemIndex())].second;
  for (auto& action : compilers) action->SetDelphiVersion(TCompilerVersion(chosen));
  // These actions are changed through their property, found by name, with the plain number as its
  // value.
  for (auto& action : resourceCompilers)
    action->GetClass().PropertyNamed(u"CompilerVersion").SetValue(*action, chosen);
  TCoreWizardService::MarkSelectedProjectAsModified();
}

}  // namespace Orvane::Delphi
