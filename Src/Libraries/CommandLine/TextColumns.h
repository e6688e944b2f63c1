#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// How many columns the terminal has that standard output goes to; without one, more than any text needs.
int GetConsoleWidth();

// The lines of a text, none wider than `width` where that can be: they are broken behind one of `breaks`, but not
// within quotes. Blanks at their ends go.
std::vector<Text> WrapText(TextView text, int width, TextView breaks);

}  // namespace Orvane
