#pragma once

#include "Core/CustomActions/Definitions/ScriptDef.h"

namespace Orvane {

// The scripts that actions of a kind have, in the order in which editors show them; without texts.
std::vector<TPMUserScriptDef> EventScriptsOf(TPMUserActionBaseType type);

// What a script is given when it runs. Nothing for a name that is no event of such an action.
std::vector<TPMUserActionScriptParamDef> EventParametersOf(TPMUserActionBaseType type, TextView scriptName);

}  // namespace Orvane
