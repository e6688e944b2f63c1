#pragma once

#include "Core/Serialization/SerializableObject.h"
#include "Core/Variables/Forward.h"

namespace Orvane {

// In a script, the names of its language go before those of the project: `"out/" + Date` has a function in it, and
// not the variable. Tells of each such name that the script seems to use for a variable.
void TellHiddenVariables(TextView script, TextView language, const Ref<TVariableNamespace>& variables,
                         const TTellMistake& tell);

}  // namespace Orvane
