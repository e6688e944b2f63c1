#pragma once

#include "Core/Variables/VariableNamespace.h"

namespace Orvane {

// The names that stand between percent signs or in $(…) in a default value, as they are written there.
// EVariableException tells of a $( that is never closed.
std::vector<Text> ReferencedNames(TextView defaultValue);

// Each variable after those that its default value refers to; else the order stays. Names count as they are
// spelled here. EPMVariableRecursionException tells of variables that refer to each other.
TVariableList InOrderOfReset(const TVariableList& variables);

}  // namespace Orvane
