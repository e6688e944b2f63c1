#pragma once

#include "Runtime/Object.h"
#include "Runtime/Text.h"

namespace Orvane {

// Tells of dialogs that a program has stopped at. There are no windows to watch, so there never is one.
class TPMDialogMonitor : public TObject {
public:
  bool GetIsActive() const { return false; }
  uint8_t GetDialogState() const { return 0; }  // none was handled
  Text GetDialogText() const { return {}; }
};

}  // namespace Orvane
