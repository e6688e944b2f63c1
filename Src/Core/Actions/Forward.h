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
class TScriptCall;
class TScriptParams;
struct TScriptParam;

}  // namespace Orvane
