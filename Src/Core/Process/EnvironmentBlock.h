#pragma once

#include "Core/Process/Forward.h"
#include "Runtime/Environment.h"
#include "Runtime/Strings.h"

namespace Orvane {

// The environment of a program that is to be started: ours, with changes.
class TEnvBlock : public TObject {
public:
  TEnvBlock() = default;
  explicit TEnvBlock(const TStrings& values) { ApplyValues(values); }

  void Clear() { FEntries.clear(); }
  void LoadCurrentEnvironmentBlock() { FEntries = Environment::ListForPrograms(); }
  void AddOrSet(TextView name, TextView value) { Environment::Set(FEntries, name, value); }
  void ApplyValues(const TStrings& values);  // its lines "name=value"; others are passed over
  void RemoveVariable(TextView name) { Environment::Remove(FEntries, name); }

  const Environment::Entries& GetEnvironmentBlock() const { return FEntries; }
  Text GetEnvironmentBlockText() const;  // a line for each

private:
  Environment::Entries FEntries = Environment::ListForPrograms();
};

}  // namespace Orvane
