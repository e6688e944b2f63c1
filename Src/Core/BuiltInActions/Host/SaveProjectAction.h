#pragma once

#include "Core/Actions/Action.h"

namespace Orvane {

// Writes the project that is running into its file, or a copy of it into another one.
class TPMSaveProjectAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMSaveProjectAction>& c);
  Text GetFormattedDescription() const override;
  bool CanRunUnderAsync() const override { return false; }
  bool Execute() override;

private:
  TExpanded GetTarget(const Text& ownFile) const;

  bool FSaveAs = false;
  Text FTargetPath;
};

}  // namespace Orvane
