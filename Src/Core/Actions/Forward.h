#pragma once

namespace Orvane {

class IActionProject;
class IPMActionContext;
class TActionBreakPoint;
class TActionBreakPointList;
class TActionMessages;
class TActionRun;
class TArgument;
class TBuildScript;
class TCommandLine;
class TCoreActionService;
class TCorePackageLoaderService;
class TPMAction;
class TPMActionOutputMonitor;
class TPMActionValidateErrorList;
class TPMActionValidationError;
class TPackageLoadContext;
class TRootAction;
class TScriptParams;
struct TScriptParam;

using IActionBreakPoint = TActionBreakPoint;
using IActionBreakPointList = TActionBreakPointList;
using IArgument = TArgument;
using ICommandLineBuilder = TCommandLine;
using ICoreActionService = TCoreActionService;
using ICorePackageLoaderService = TCorePackageLoaderService;
using IPMAction = TPMAction;
using IPMActionOutputMonitor = TPMActionOutputMonitor;
using IPMActionScript = TBuildScript;
using IPMActionScriptParameter = TScriptParam;
using IPMActionScriptParams = TScriptParams;
using IPMActionValidateErrorList = TPMActionValidateErrorList;
using IPMActionValidationError = TPMActionValidationError;
using IPackageLoadContext = TPackageLoadContext;
using IRootAction = TRootAction;

}  // namespace Orvane
