#pragma once

#include "Core/CustomActions/Running/ManagedCode.h"
#include "Core/CustomActions/Running/UserAction.h"

namespace Orvane {

// An action whose work is done by an object of an assembly. There is one for each action, as long as the
// assembly is loaded.
class TPMDotNetCustomAction : public TPMBaseUserAction {
public:
  static void Describe(ClassBuilder<TPMDotNetCustomAction>& c);
  void ReloadFromActionDef() override;
  void BeforeDestruction() override;

protected:
  Ref<TObject> GetCode() override;
  Ref<TObject> GetDesignTimeCode() override { return GetActionDef() ? GetCode() : nullptr; }
  Text DescribeFailure(const std::exception& error) const override;

private:
  // For the scripts of the action and of its pages: calls a method of the object.
  Variant InvokeAssemblyMethod(const Text& method, const Variant& parameter);

  Text FindAssembly() const;

  TManagedCode FCode{*this};
};

}  // namespace Orvane
