#pragma once

#include "Runtime/Text.h"

namespace Orvane {

inline bool HasLineBreak(TextView text) { return text.find_first_of(CrLf) != TextView::npos; }

// The same text without the line breaks at its end. The output of a program has one, which people forget when they
// compare it, or look for a file of that name.
TextView WithoutLastLineBreaks(TextView text);

// What ends the lines of a text: a line feed or CR LF, by the first of them. A script of one line will need line
// feeds, since it can't run otherwise; for any other text of one line this is empty.
TextView LineBreakOf(TextView text);
// The same text with this line break in place of each, of whatever kind. An empty one leaves all as they are.
Text WithLineBreaks(TextView text, TextView lineBreak);
// A changed text with this line break, which is that of the old text. Where that had some of each kind, all stay.
Text WithLineBreaksKept(TextView old, Text changed, TextView lineBreak);

// Text that begins with "#!", which the system reads to find the program that runs it.
inline bool IsRunnable(TextView text) { return text.starts_with(u"#!"); }

}  // namespace Orvane
