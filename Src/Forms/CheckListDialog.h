#pragma once

#include "Runtime/Strings.h"

namespace Orvane {

// Shows settings as ticks, and gives back only those that aren't as usual. The usual ones are lines such as
// "W1=Unused variable|1", ticked, and "W2=Shadowing|0"; the changes are lines such as "W1=0". They stay as
// they are unless the user confirms.
bool DisplayCheckListForm(TextView caption, int32_t helpContext, const TStrings& defaults, TStrings& changes);

}  // namespace Orvane
