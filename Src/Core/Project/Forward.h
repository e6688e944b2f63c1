#pragma once

namespace Orvane {

class TPMProject;
class TPMProjectGlobalScript;
class TProjectProxy;

using IPMProject = TPMProject;
using IPMProjectGlobalScript = TPMProjectGlobalScript;
using IPMProjectProxy = TProjectProxy;

}  // namespace Orvane
