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

// A place in a command line, behind what was read so far.
class TCommandLinePlace {
public:
  void Read(TextView text);
  bool IsQuoted() const { return FIsQuoted; }
  // A value that others may have chosen, as it must be written here: it adds no argument. Outside quotes, it is one.
  Text Fit(TextView value, bool isBeforeQuote = false) const;

private:
  bool FIsQuoted = false, FIsBehindQuote = false;
  size_t FBackslashes = 0;  // right before this place
};

// A path as programs here know it: with "/". One on a drive or a network stays as it is, for tools that know
// such places.
Text PathForProgram(TextView path);
Text PathArgument(TextView option, TextView path);  // "/out:a.dll", as one argument
// A file that was found in a folder: whatever its name is, no program takes it for an option, or for "@file" with
// more arguments.
Text FoundFileArgument(TextView path);

}  // namespace Orvane
