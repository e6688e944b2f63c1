#pragma once

#include "Core/Utils/WizardService.h"

namespace Orvane::Delphi {

// Moves all actions of a project that use a compiler to another version.
class TDelphiChangeCompilerVersionWizard : public TObject, public IWizard {
public:
  void Execute() override;
};

}  // namespace Orvane::Delphi
