#pragma once

namespace Orvane {

class TPMProject;
class TPMProjectGlobalScript;
class TProjectDebuggingInfo;
class TProjectProxy;

}  // namespace Orvane
