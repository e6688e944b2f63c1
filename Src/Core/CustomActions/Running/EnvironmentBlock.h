#pragma once

#include "Core/Process/EnvironmentBlock.h"
#include "Runtime/ClassInfo.h"
#include "Runtime/DispatchWrapper.h"

namespace Orvane {

// The environment of a program as the code of a package sees and changes it. It begins as a copy of this
// process's environment.
class TCustomEnvironmentBlock : public TPMInterfacedDispatchWrapper {
public:
  static void Describe(ClassBuilder<TCustomEnvironmentBlock>& c);

  void Clear();
  void LoadCurrentEnvironmentBlock();
  void AddOrSet(const Text& name, const Text& value);
  void RemoveVariable(const Text& name);

  bool GetIsAltered() const { return FIsAltered; }
  const Environment::Entries& GetEntries() const { return FBlock.GetEnvironmentBlock(); }
  Ref<TStrings> GetEnvironmentVars() const;          // "name=value"
  void SetEnvironment(const Ref<TStrings>& values);  // isn't counted as a change

private:
  TEnvBlock FBlock;
  bool FIsAltered = false;
};

}  // namespace Orvane
