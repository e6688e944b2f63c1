#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// What a host shows of a run, beside its log: see HostFunctions.h.

class TPMSetEstimatedProgressTotalAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMSetEstimatedProgressTotalAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FEstimatedProgressTotal = u"100";
};

class TPMSetBuildStatusMessage : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMSetBuildStatusMessage>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  Text FStatusMessage;
  bool FSetBold = false, FIsBold = false, FSetColour = false;
  uint32_t FTheColour = 0;
};

}  // namespace Orvane
