#pragma once

#include "Core/Variables/VariableNamespace.h"

namespace Orvane {

// The namespaces that the whole process shares: "Environment", the environment as it was at the start, and
// "Application", what the engine and its packages say of themselves. Projects work on clones.
class TGlobalVariablesNamespaceManager : public TObject {
public:
  TGlobalVariablesNamespaceManager();

  Ref<TVariableNamespace> GetSystemVariableNamespace() const { return FSystemVariables; }
  Ref<TVariableNamespace> GetEnvironmentVariableNamespace() const { return FEnvironmentVariables; }

  // Fill a namespace with clones, in place of what it holds. The environment, too, is again what it was at
  // the start.
  void ReloadEnvironmentVariables(const Ref<TVariableNamespace>& variableNameSpace);
  void ReloadSystemVariables(const Ref<TVariableNamespace>& variableNameSpace);

private:
  void AddSystemVariables();

  const std::vector<std::pair<Text, Text>> FEnvironmentStartValues;
  const Ref<TVariableNamespace> FEnvironmentVariables = Make<TVariableNamespace>();
  const Ref<TVariableNamespace> FSystemVariables = Make<TVariableNamespace>();
};

Ref<TGlobalVariablesNamespaceManager> GlobalNamespaceManager();

bool IsProtectedVariable(TextView name);  // a system variable whose value the engine itself maintains
bool IsReservedWord(TextView name);       // the name of a namespace

}  // namespace Orvane
