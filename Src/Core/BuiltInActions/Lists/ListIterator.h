#pragma once

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

// Takes an item from a list for each pass, until there is none: also those that come meanwhile.
class TStackQueueIteratorAction : public TPMAction, public IPMIteratorAction {
public:
  static void Describe(ClassBuilder<TStackQueueIteratorAction>& c);
  TPMActionType GetActionType() const override { return TPMActionType::atIteratorAction; }
  Text GetFormattedDescription() const override;
  bool Execute() override;
  void Reset() override;
  void ExitLoop() override { FIsDone = true; }
  bool IsLoopAction() const override { return true; }

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  std::optional<TExpanded> TakeItem() const;

  Text FListName;
  TVariableName FPMVariable;
  bool FExpandVariables = false, FVariableNotCompulsory = false, FFailIfNoIterations = false;
  bool FIsDone = false;
  int32_t FPasses = 0;
};

}  // namespace Orvane
