#pragma once

#include "Core/Actions/Action.h"
#include "Forms/PropertyPage.h"

namespace Orvane::Files {

class TPMRandomNumberAction : public TPMAction {
public:
  static void Describe(ClassBuilder<TPMRandomNumberAction>& c);
  Text GetFormattedDescription() const override;
  bool Execute() override;

private:
  TVariableName FVariable;
  bool FRandInt = true;                     // else a fraction from 0 on and below 1
  int32_t FLowerRange = 0, FRange = 100;  // the upper one is never drawn, unless both are the same
};
void RandomNumberPage(PageBuilder& p);

}  // namespace Orvane::Files
