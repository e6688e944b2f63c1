#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The arguments of a command line that stands in one text, by the rules of Windows, whatever the project runs
// on: blanks and tabs part them, except within double quotes; a backslash is just that, unless it stands
// before a double quote. Nothing else has a meaning: no apostrophe, no variable, no shell.
std::vector<Text> SplitCommandLine(TextView text);

// The inverse: one argument as it must be written to be read as this text.
Text QuoteArgument(TextView argument);

}  // namespace Orvane
