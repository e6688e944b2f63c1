#pragma once

#include "Core/Variables/Expanded.h"

namespace Orvane {

// Others have chosen the names of files. Where a list has a line for each file, a part of a name with a line break
// would count as the name of another file.
void RefuseLineBreakInName(TextView path);
// The same for a text that becomes a line of a list, where it is the name of a file that was found.
void RefuseNameOfSeveralLines(const TExpanded& line);

}  // namespace Orvane
