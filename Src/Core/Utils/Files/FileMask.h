#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// "*" stands for any run of characters, "?" for one, [abc], [a-z] and [!a-z] for one of a set. Case is
// ignored. Other than in the listing of a folder, "*.*" asks for a point.
bool MatchesFileMask(TextView name, TextView mask);

}  // namespace Orvane
