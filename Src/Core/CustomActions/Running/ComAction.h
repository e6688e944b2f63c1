#pragma once

#include "Core/CustomActions/Running/UserAction.h"

namespace Orvane {

// An action whose work is done by a component. Each run and each validation gets one of its own, and so does
// each pass of a loop.
class TPMComBasedAction : public TPMBaseUserAction {
public:
  static void Describe(ClassBuilder<TPMComBasedAction>& c) { c.Base<TPMBaseUserAction>(); }

protected:
  Ref<TObject> GetCode() override;
  Ref<TObject> GetDesignTimeCode() override { return nullptr; }
  [[noreturn]] void RaiseMissing(TextView interface) const override;
};

}  // namespace Orvane
