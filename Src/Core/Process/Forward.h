#pragma once

namespace Orvane {

class TEnvBlock;
class TPMDialogMonitor;
class TPMProcess;

}  // namespace Orvane
