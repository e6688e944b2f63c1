#pragma once

#include "Core/CustomActions/Definitions/ScriptDef.h"

namespace Orvane {

// What definitions need to know of the languages that their scripts are written in.

TextView CommentTokenOf(TextView language);  // "#" of an unknown one

// Both are empty for a script that stands alone, and for an unknown language.
TScriptFrame FrameOf(TextView language, TPMScriptType type, TextView name,
                     const std::vector<Text>& parameters);

// False, and a message with the script's name, when it can't be compiled. A script whose language isn't
// installed counts as valid, with a message that says so.
bool CheckDefinitionScript(TextView name, const TScriptFrame& frame, TextView text, TextView language,
                           std::vector<Text>& messages);

}  // namespace Orvane
