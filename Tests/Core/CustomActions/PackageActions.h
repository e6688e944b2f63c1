#pragma once

#include "../OutlinedProject.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Running/UserAction.h"
#include "SamplePackage.h"

namespace Orvane {

// A package whose actions run in projects.
class TPackageActionsTest : public TOutlineTest {
protected:
  ~TPackageActionsTest() override { CustomActionServices()->Clear(); }

  // The type of action "custom.NAME", with the ID NAME.
  TPMUserActionDef& DefineAction(TextView name, TPMUserActionBaseType type, TextView onExecute = {}) {
    auto& action = AddScripted(*Package, name, name);
    action.ChangeBaseType(type);
    if (!onExecute.empty()) action.PutScript(u"OnExecute", TPMScriptType::stFunction, onExecute);
    return action;
  }
  void LoadPackage() {
    const Text file = Folder.File(u"mine.pmap");
    Package->SaveToFile(file);
    FileSystem::SetTimes(file, Now().Value + ++FSaves, {});
    CustomActionServices()->SetPackageErrorCallback(
        [](TPackageErrorReason, const Text&, const Text& error) { ADD_FAILURE() << ToUtf8(error); });
    if (FSaves > 1)
      CustomActionServices()->ReloadPackage(file);
    else
      CustomActionServices()->LoadPackages(Folder.Path(), false, false, file);
  }

  static constexpr auto Standard = TPMUserActionBaseType::StandardAction;
  TemporaryFolder Folder;
  Ref<TPMUserActionPackageDef> Package = Make<TPMUserActionPackageDef>(u"Mine");

private:
  int FSaves = 0;
};

}  // namespace Orvane
