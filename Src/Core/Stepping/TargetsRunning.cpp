/*
 * Keeps two records by target ID, each behind its own mutex: a set of what has run and a count of
 * calls in progress.
 */
#include "Core/Stepping/TargetsRunning.h"

namespace Orvane {

bool TTargetDependencyChain::MarkAsRun(const Text& targetID) {
  std::lock_guard lock(FLock);
  return FTargetIDs.insert(targetID).second;
}

void TTargetDependencyChain::Forget(const Text& targetID) {
  std::lock_guard lock(FLock);
  FTargetIDs.erase(targetID);
}

bool TTargetsRunning::Enter(const Text& targetID) {
  std::lock_guard lock(FLock);
  // Two nested calls return false, then true, and need two calls of Leave.
  return FTargetCallCount[targetID]++ > 0;
}

void TTargetsRunning::Leave(const Text& targetID) {
  std::lock_guard lock(FLock);
  auto found = FTargetCallCount.find(targetID);
  if (found != FTargetCallCount.end() && --found->second == 0) FTargetCallCount.erase(found);
}

}  // namespace Orvane
