#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// The end of a message that there is no such file or folder: `; there is "out"`, when "Out" was looked for.
// Windows finds it all the same, so people who come from there don't see what is wrong. Nor do they see the line
// break at the end of a name that a program has written. Empty when nothing has that name, and when the path is
// right.
Text ButThereIs(const Text& path);
// The same, but nothing where there are many files: a loop that makes thousands in one folder would have to read all
// their names for each.
Text ButThereIsAmongFew(const Text& path);

}  // namespace Orvane
