#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

class TPMDelayAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMDelayAction>& c);
  TPMDelayAction() { SetCanTerminate(true); }
  Text GetFormattedDescription() const override;  // "Delay 2 hours"
  bool Execute() override;

private:
  uint32_t FDelay = 1000;  // in milliseconds
};

}  // namespace Orvane
