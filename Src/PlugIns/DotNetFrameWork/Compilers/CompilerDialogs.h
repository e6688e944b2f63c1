#pragma once

#include "Runtime/Text.h"

namespace Orvane::DotNet {

// Both leave the text as it is unless the user confirms them.
void PickCodePage(Text& codePage);
// A list such as "a.resources=App.A,b.resources": files, some with the name that they get in the assembly.
void EditResourceList(Text& list, TextView caption, TextView fileFilter);

}  // namespace Orvane::DotNet
