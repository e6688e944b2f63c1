#include "Core/CustomActions/RegisterCustomActionTypes.h"

#include "Core/Actions/CommandLineBuilder.h"
#include "Core/CustomActions/CustomActionServices.h"
#include "Core/CustomActions/Running/ActionContexts.h"
#include "Core/CustomActions/Running/ActionMailbox.h"
#include "Core/CustomActions/Running/ComAction.h"
#include "Core/CustomActions/Running/EnvironmentBlock.h"
#include "Core/CustomActions/Running/ScriptBasedAction.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterCustomActionTypes() {
  TCoreIoCRegister::RegisterType<TPMCustomActionServices>(TLifetime::Singleton);
  DescribeClasses<TPMCustomScriptEventWrapper, TPMCustomActionEventsWrapper, TPMCustomOptionsObjectWrapper,
                  TCustomActionExecuteContext, TCustomActionValidateContext, TCustomEnvironmentBlock, TCommandLine,
                  TArgument, TPMCustomActionMessageImpl, TPMActionMailbox>();
  TSerializationRegistry::RegisterClass<TPMScriptBasedAction>();  // as old files name it
  TSerializationRegistry::RegisterPlaceholder<TPMScriptBasedAction>();
  for (auto type : {TPMUserActionImplType::atScript, TPMUserActionImplType::atRuntimeScript})
    CustomActionServices()->SetActionClass(type, ClassInfo::Of<TPMScriptBasedAction>());
  CustomActionServices()->SetActionClass(TPMUserActionImplType::atComObject, ClassInfo::Of<TPMComBasedAction>());
}

}  // namespace Orvane
