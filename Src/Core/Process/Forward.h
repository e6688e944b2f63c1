#pragma once

namespace Orvane {

class IStdIOCallback;
class TEnvBlock;
class TPMDialogMonitor;
class TPMProcess;

using IEnvironmentBlock = TEnvBlock;
using IPMDialogMonitor = TPMDialogMonitor;
using IProcess = TPMProcess;

}  // namespace Orvane
