#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// The base of actions that only steer the run, such as Try and Else.
class TPMFlowControlAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMFlowControlAction>& c) {
    c.Base<TPMAction>().Hide({u"MaxRetryAttempts", u"RetryCount", u"RetryPauseInterval"});
  }
  bool GetCanHaveScripts() const override { return false; }
  bool GetCanIgnoreFailure() const override { return false; }
  bool GetIsErrorFatal() const override { return true; }
};

}  // namespace Orvane
