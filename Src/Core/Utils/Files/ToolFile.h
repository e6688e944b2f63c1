#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// Saves a file that tells a tool its work. If it holds secrets, it is for its owner alone, even where an older
// file of that name was for everyone.
void SaveToolFile(const Text& path, BytesView content, bool holdsSecrets);

}  // namespace Orvane
