#pragma once

#include "Core/Actions/BaseIterator.h"

namespace Orvane {

// Runs its children as long as its condition holds, which is asked before each pass.
class TWhileAction : public TPMAction, public IPMIteratorAction {
public:
  static void Describe(ClassBuilder<TWhileAction>& c);
  Text GetFormattedDescription() const override;
  Text GetStatusText() const override;
  bool Execute() override { return ++FIterations; }

  void ExitLoop() override { FExitRequested = true; }
  bool IsLoopAction() const override { return true; }

  void EndAction(bool result) override;
  void ResetBuildStatus() override;
  void Reset() override { FExitRequested = false; }

protected:
  TPMNextAction GetNextActionSource(TPMNextActionSourceState state, TPMNextAction proposed) override;

private:
  std::atomic<int32_t> FIterations = 0;  // in this build
  bool FExitRequested = false;
};

}  // namespace Orvane
