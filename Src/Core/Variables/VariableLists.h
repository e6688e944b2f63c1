#pragma once

#include "Core/Variables/VariableNamespace.h"
#include "Runtime/Strings.h"

// Lists of variables as editors show them.
namespace Orvane {

// Which variables a list has. Variables that can be updated are no macros, and in one of the scopes; an empty
// set means the usual scopes.
struct TVariableChoice {
  bool UpdatableOnly = false;
  TVariableScopes UpdatableScopes = {};
  TVariableTypes Types = {};  // empty: all
};

void AddVariableNames(TStrings& list, const TVariableList& variables, const TVariableChoice& choice,
                      bool includeTypeInfo = false);  // "Name=btString"
// "Name=Value", sorted, with the default value where there is none. Secrets are masked.
void ListVariableValues(TStrings& list, const TVariableList& variables);

}  // namespace Orvane
