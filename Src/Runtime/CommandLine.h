#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The arguments of a command line that stands in one text, by the rules of Windows, whatever the project runs
// on: blanks and tabs part them, except within double quotes; a backslash is just that, unless it stands
// before a double quote. Line breaks part them too, since people give each argument a line of its own. Nothing
// else has a meaning: no apostrophe, no variable, no shell.
std::vector<Text> SplitCommandLine(TextView text);

// The inverse: writes one argument so that SplitCommandLine reads this text.
Text QuoteArgument(TextView argument);
Text AlwaysQuoted(TextView argument);  // with quotes even where it needs none
// What a user has written, as one argument: as it stands where the user's own quotes make it one.
Text QuoteUnlessOneArgument(TextView written);

// Whether a command line that begins so has an open quote at its end.
bool EndsWithinQuotes(TextView start);
// A value that is to stand between the quotes of such a line, and mustn't end them.
Text EscapedForQuotes(TextView value);

// A path as programs here know it: with "/". One on a drive or a network stays as it is, for tools that know
// such places.
Text PathForProgram(TextView path);
Text PathArgument(TextView option, TextView path);  // "/out:a.dll", as one argument
// A file that was found in a folder: whatever its name is, no program takes it for an option, or for "@file" with
// more arguments.
Text FoundFileArgument(TextView path);

}  // namespace Orvane
