#pragma once

#include "Core/Utils/Types.h"
#include "Core/Variables/VariableScope.h"
#include "Runtime/Strings.h"

namespace Orvane {

// Expands texts for code that needn't know which action or project they belong to.
class IStringExpand {
public:
  virtual ~IStringExpand() = default;
  virtual Text ExpandString(const Text& s, bool raiseExceptions) = 0;
  virtual Text ExpandStringWithDefaultValues(const Text& s, bool raiseExceptions) = 0;
  // The variables that can be seen. Those that can be updated are no macros, and in one of the scopes: an
  // empty set means the usual ones.
  virtual void GetVariablesList(TStrings& list, bool updatableOnly, TVariableScopes updatableScopes = {},
                                bool includeTypeInfo = false, TVariableTypes typeFilter = {}) = 0;
  virtual void GetVariablesNameDefaultValuePairs(TStrings& list) = 0;
};

}  // namespace Orvane
