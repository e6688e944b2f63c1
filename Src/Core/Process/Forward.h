#pragma once

namespace Orvane {

class IStdIOCallback;
class TEnvBlock;
class TPMDialogMonitor;
class TPMProcess;

}  // namespace Orvane
