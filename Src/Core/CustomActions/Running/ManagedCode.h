#pragma once

#include "Core/Actions/Action.h"
#include "Core/Scripting/Managed/AssemblyCache.h"

namespace Orvane {

class TPMCodedAction;

// An assembly that isn't there, or hasn't the class that is to do the work.
class EAssemblyLoadException : public EFailAction {
public:
  EAssemblyLoadException(Text className, Text message)
      : EFailAction(std::move(message)), FClassName(std::move(className)) {}
  const Text& ClassName() const { return FClassName; }

private:
  Text FClassName;
};

// The object of an assembly that does the work of an action. It is made when it is first needed, and once
// more after its domain was unloaded. Any thread may use this.
class TManagedCode : IAppDomainUnloadNotify {
public:
  explicit TManagedCode(TPMCodedAction& action) : FAction(action) {
    CoreAssemblyCache().AddUnloadNotify(this);
  }
  TManagedCode(const TManagedCode&) = delete;
  ~TManagedCode() override { CoreAssemblyCache().RemoveUnloadNotify(this); }

  Ref<TObject> Get(const Text& assembly, const Text& className);  // raises where there is none
  void Release();  // lets it clean up first
  // The error that the code has raised, and where it comes from.
  static Text DescribeFailure(const std::exception& error, TextView assembly);

private:
  void NotifyUnloadPending() override { Release(); }

  TPMCodedAction& FAction;
  std::mutex FLock;  // guards the object
  Ref<TObject> FObject;
};

}  // namespace Orvane
