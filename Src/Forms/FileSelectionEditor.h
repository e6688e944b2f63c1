#pragma once

#include "Forms/FileSelection.h"

namespace Orvane {

// Lets the user put together what goes onto a disc. Nothing changes unless that is confirmed.
bool EditFileSelections(TFileSelectionList& selections, bool& showsHidden);

}  // namespace Orvane
