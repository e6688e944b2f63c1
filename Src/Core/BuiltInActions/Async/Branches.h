#pragma once

#include "Core/Stepping/Stepper.h"
#include "Core/Stepping/TargetRunner.h"
#include "Runtime/Environment.h"

#include <atomic>

namespace Orvane {

// Runs actions beside each other. Each is a branch, which steps on its own and ends behind its action; but
// what interrupts the run interrupts them all.
class TBranches {
public:
  struct TBranch {
    Ref<TPMAction> Action;
    Ref<TStepper> Stepper;
    TRunResult Result = {};
  };

  // The actions are children of the group, which has to be running.
  TBranches(TPMAction& group, const std::vector<Ref<TPMAction>>& actions);

  // Returns when all have ended. As many as there are threads begin one after the other, with a pause behind
  // each; then whenever one ends, the next one begins.
  void Run(size_t threadCount, uint32_t startDelay);
  const std::vector<TBranch>& GetBranches() const { return FBranches; }

  void Interrupt(TSteppingCommand how);  // by Stop or TerminateAction; from any thread

private:
  void RunBranch(TBranch& branch);

  TPMAction& FGroup;
  const TRunSettings FSettings;
  const Ref<TTarget> FCaller;
  const Environment::TLayer* const FEnvironment = Environment::TLayer::Innermost();
  std::vector<TBranch> FBranches;
  std::atomic<size_t> FNext = 0;
};

}  // namespace Orvane
