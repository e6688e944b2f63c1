#pragma once

namespace Orvane {

class IOwnsVariableNamespace;
class IVariable;
class TCustomVariable;
class TGlobalVariablesNamespaceManager;
class TTargetParamValue;
class TTargetParamValueList;
class TVariable;
class TVariableAntiRecursion;
class TVariableNamespace;
class TVariableProxy;
struct TPlainText;

}  // namespace Orvane
