#pragma once

#include "Runtime/NameMap.h"
#include "Runtime/Object.h"

#include <mutex>
#include <unordered_set>

namespace Orvane {

// The dependencies that have run already in a chain of calls. Parallel branches may share it.
class TTargetDependencyChain : public TObject {
public:
  bool MarkAsRun(const Text& targetID);  // false: it has run before
  void Forget(const Text& targetID);  // it shall run again

private:
  std::mutex FLock;  // guards the IDs
  std::unordered_set<Text, HashIgnoringCase, SameIgnoringCase> FTargetIDs;
};

// Which targets are running, all over a run. It tells a call from a recursive one.
class TTargetsRunning : public TObject {
public:
  bool Enter(const Text& targetID);  // whether it was running already
  void Leave(const Text& targetID);

private:
  std::mutex FLock;  // guards the counts
  NameMap<int32_t> FTargetCallCount;
};

}  // namespace Orvane
