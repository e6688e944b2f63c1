#pragma once

#include "Core/VarLens/StringExpand.h"
#include "Runtime/Object.h"

namespace Orvane {

// Expands the texts in options, where no action is at hand, with the variables that all projects share.
class TOptionStringExpand : public TObject, public IStringExpand {
public:
  Text ExpandString(const Text& s, bool raiseExceptions) override;
  Text ExpandStringWithDefaultValues(const Text& s, bool raiseExceptions) override;
  void GetVariablesList(TStrings& list, bool updatableOnly, TVariableScopes updatableScopes = {},
                        bool includeTypeInfo = false, TVariableTypes typeFilter = {}) override;
  void GetVariablesNameDefaultValuePairs(TStrings& list) override;
};

}  // namespace Orvane
