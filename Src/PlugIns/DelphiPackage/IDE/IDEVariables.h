#pragma once

#include "Core/Actions/Packages/PackageLoadContext.h"
#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"
#include "Runtime/Strings.h"

namespace Orvane {
class TVariableNamespace;
}

namespace Orvane::Delphi {

// What each installed IDE has in place of references such as $(BDS) in its projects. Names ignore case. Any
// thread may use it.
struct TDelphiVariables {
  static void RegisterOrSetVariable(TCompilerVersion version, const Text& name, const Text& value);
  static Text GetVariable(TCompilerVersion version, TextView name);  // empty when there is none
  static bool IsVariableDefined(TCompilerVersion version, TextView name);
  static Text ExpandVariables(TCompilerVersion version, const Text& value);
  // Sets the variables in the namespace itself; variables of the same names in further namespaces stay as
  // they are.
  static void UpdateVariableNameSpace(TCompilerVersion version, TVariableNamespace& nameSpace);
  static void CollectVariableNames(TCompilerVersion version, TStrings& list, bool withType, bool withDescription);
};

// Finds the IDEs that are installed. Their compilers and folders become system variables: DELPHI7, DELPHI7DIR ...
void InitSystemVariables(const TPackageLoadContext& context);

}  // namespace Orvane::Delphi
