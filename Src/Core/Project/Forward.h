#pragma once

namespace Orvane {

class TPMProject;
class TPMProjectGlobalScript;
class TProjectDebuggingInfo;
class TProjectProxy;

using IPMProject = TPMProject;
using IPMProjectGlobalScript = TPMProjectGlobalScript;
using IPMProjectProxy = TProjectProxy;
using IProjectDebuggingInfo = TProjectDebuggingInfo;

}  // namespace Orvane
