#include "Core/Actions/RegisterActionTypes.h"

#include "Core/Actions/ActionScript.h"
#include "Core/Actions/ActionService.h"
#include "Core/Actions/BreakPoint.h"
#include "Core/Actions/CommentAction.h"
#include "Core/Actions/FlowControl/RootAction.h"
#include "Core/Actions/OutputMonitor.h"
#include "Core/Actions/Packages/PackageLoader.h"
#include "Core/Actions/StatusMessage.h"
#include "Core/Actions/ValidateErrorList.h"
#include "Core/Serialization/SerializationRegistry.h"
#include "Core/Utils/CoreIoC.h"

namespace Orvane {

void RegisterActionTypes() {
  TSerializationRegistry::RegisterClasses<TPMAction, TRootAction, TCommentAction, TBuildScript,
                                         TPMActionOutputMonitor>();
  // By class names only old files know their objects, and there a plain action was always a root.
  TSerializationRegistry::RegisterClassAlias<TRootAction>(u"TPMAction");

  ClassInfo::Of<TActionStatusMessageScriptImpl>();
  ClassInfo::Of<TActionBreakPoint>();  // stored too, but beside the project

  TCoreIoCRegister::RegisterType<ICoreActionService, TCoreActionService>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<ICorePackageLoaderService, TCorePackageLoaderService>(TLifetime::Singleton);
  TCoreIoCRegister::RegisterType<IPMActionOutputMonitor, TPMActionOutputMonitor>();
  TCoreIoCRegister::RegisterType<IPMActionValidateErrorList, TPMActionValidateErrorList>();
}

}  // namespace Orvane
