#pragma once

#include "Runtime/Text.h"

#include <utility>

namespace Orvane {

// The secrets that scripts have been given on this thread, while a script runs. Code that shows what scripts make
// of their values asks here first.
class TSecretsInSight {
public:
  TSecretsInSight() : FOuter(std::exchange(FInnermost, this)) {}  // for the length of a block
  TSecretsInSight(const TSecretsInSight&) = delete;
  ~TSecretsInSight() { FInnermost = FOuter; }

  static void Add(const Text& secret);
  static Text Hide(Text text);
  static bool AreIn(TextView text);
  static bool AreThere();  // any at all: most scripts need no look at their texts

private:
  static thread_local TSecretsInSight* FInnermost;
  TSecretsInSight* const FOuter;
  std::vector<Text> FSecrets;
};

}  // namespace Orvane
