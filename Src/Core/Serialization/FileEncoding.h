#pragma once

#include "Runtime/Encoding.h"

namespace Orvane {

// The encoding of the files that the engine writes: "UTF-16" or "UTF-8". A host may assign it at its start.
void AssignFileEncoding(const Text& name);
const TEncoding& GetDefaultFileEncoding();  // UTF-16 for every name but "UTF-8"

}  // namespace Orvane
