#pragma once

#include "Core/Stepping/TargetDependencyResolver.h"
#include "Core/Stepping/TargetRunner.h"

namespace Orvane {

// The message is that of what went wrong with a parameter.
class ETargetParameterException : public Exception { using Exception::Exception; };

// Runs targets, each after those that it depends on. No dependency runs twice in a chain of calls.
//
//   TTargetDependencyRunner runner(TRunSettings::ForCallFrom(*this), this, GetVariableNameSpace());
//   if (!runner.Run(target, parameters).Succeeded) …
class TTargetDependencyRunner {
public:
  // An action that calls targets is told of them, and of what has ended them. Parameters get their values
  // from the variables, and give them back there.
  TTargetDependencyRunner(TRunSettings settings, const Ref<TPMAction>& parentAction,
                          const Ref<IVariableNameSpace>& variables);

  // Values and first action are optional. False values of parameters raise ETargetParameterException.
  const TRunResult& Run(const Ref<ITarget>& target, const Ref<ITargetParamValueList>& values = nullptr,
                        const Ref<TPMAction>& firstAction = nullptr);

private:
  using TNode = TTargetDependencyResolver::TNode;

  bool RunDependenciesOf(const ITarget& target);
  bool RunDependencies(const TNode& node);
  bool RunDependency(const TNode& node);
  bool RunTarget(Ref<ITarget> target, const Ref<ITargetParamValueList>& values, Ref<TPMAction> firstAction);

  void FillParameters(const ITarget& target, const Ref<ITargetParamValueList>& values);
  void ResetParameters(const ITarget& target);
  void FillParameter(const ITarget& target, const ITargetParameter& parameter, const Text& value);
  void UpdateOutVariables(const ITarget& target, const ITargetParamValueList& values);
  void UpdateOutVariable(const ITarget& target, const ITargetParamValue& value);
  void SendMessage(TStatusTag statusTag, TextView pattern, std::initializer_list<Variant> arguments);

  TRunSettings FSettings;
  const Ref<TPMAction> FParentAction;
  const Ref<IVariableNameSpace> FVariables;
  TRunResult FResult;
};

}  // namespace Orvane
