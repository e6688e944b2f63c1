#pragma once

#include "Runtime/Enumeration.h"

namespace Orvane::Delphi {

// The compilers and targets whose dialect Pascal Analyzer knows.
enum class TPALCompilerVersion { cvBP, cvD7 = 7, cvD8, CDXE8W32 = 47, CD103W32 = 76, CD11W32 = 96 };
void Describe(EnumBuilder<TPALCompilerVersion>& e);

std::vector<Text> PALCompilerNames();  // for people, in the order of the members
Text PalCompilerToString(TPALCompilerVersion compiler);  // as the tool is told: "CD11W32"

}  // namespace Orvane::Delphi
