#pragma once

#include "Core/Actions/Action.h"

namespace Orvane::Files {

// Its work is a script, which also decides whether it succeeds.
class TPMScriptAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMScriptAction>& c);
  bool Execute() override;
};

}  // namespace Orvane::Files
