#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// What a text begins and ends with. Words are compared ignoring case.
Text StrEnsureFirst(TextView s, TextView prefix);
Text StrEnsureLast(TextView s, TextView suffix);
Text StrEnsureLastIsnt(TextView s, TextView suffix);  // takes one off

// These change the text itself. An empty one stays empty.
void EnsureFirstChar(Text& s, char16_t c);
void EnsureLastChar(Text& s, char16_t c);
void EnsureFirstCharNot(Text& s, char16_t c);  // of a text of nothing but `c` one stays
void EnsureLastCharNot(Text& s, char16_t c);

// Of a line, with "?" for control characters: names of files can hold what clears a terminal.
Text ToPrintable(TextView line);
void AppendPrintable(Text& text, TextView line);

Text PadString(TextView s, size_t length, bool padLeft, char16_t padChar = u' ');
inline Text SpaceString(size_t count) { return Text(count, u' '); }

}  // namespace Orvane
