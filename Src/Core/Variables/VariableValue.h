#pragma once

#include "Core/Utils/Types.h"
#include "Runtime/Variant.h"

namespace Orvane {

// What a default value says, where nothing else tells its type: an integer, a number, a Boolean, or else the
// text itself. "0x1F", "x1" and "$1" stay text. A number keeps the text that it is written as: "1.10" may be a
// version.
Variant CreateDefaultValue(const Text& value);
// The same for a variable of a known type: what is declared as text stays as it is written ("007", "1.10").
// An empty one says nothing, and gives the initial value of the type.
Variant CreateDefaultValue(const Text& value, TVariableType type);
Variant InitialValue(TVariableType type);
// What a text from outside says. There a Boolean keeps its text, too: "true" doesn't become "True" for programs.
Variant CreateGivenValue(const Text& value);

// The value as a variable of that type keeps it; raises for what doesn't fit.
Variant ConvertValue(const Variant& value, TVariableType type);
// What ConvertValue has given, as users see it. An empty format string is the usual form.
Text ValueToText(const Variant& value, TVariableType type, const Text& formatString);

}  // namespace Orvane
