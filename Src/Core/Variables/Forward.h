#pragma once

namespace Orvane {

class IOwnsVariableNamespace;
class IVariable;
class IVariableProject;
class TCustomVariable;
class TGlobalVariablesNamespaceManager;
class TVariable;
class TVariableAntiRecursion;
class TVariableNamespace;
class TVariableProxy;

using IGlobalVariableNameSpaceManager = TGlobalVariablesNamespaceManager;
using IVariableAntiRecursion = TVariableAntiRecursion;
using IVariableNameSpace = TVariableNamespace;

}  // namespace Orvane
