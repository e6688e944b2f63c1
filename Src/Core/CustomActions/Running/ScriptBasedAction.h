#pragma once

#include "Core/CustomActions/Running/UserAction.h"

namespace Orvane {

// An action whose definition says in scripts what happens at each of its events.
class TPMScriptBasedAction : public TPMBaseUserAction {
public:
  static void Describe(ClassBuilder<TPMScriptBasedAction>& c) { c.Base<TPMBaseUserAction>(); }

protected:
  Ref<TObject> GetCode() override;
  Ref<TObject> GetDesignTimeCode() override { return GetActionDef() ? GetCode() : nullptr; }
};

}  // namespace Orvane
