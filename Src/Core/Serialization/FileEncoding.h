#pragma once

#include "Runtime/Encoding.h"

namespace Orvane {

// The encoding of the files that the engine writes: "UTF-16" or "UTF-8". A host may set it at its start.
extern Text FileEncoding;
const TEncoding& GetDefaultFileEncoding();  // UTF-16 for every name but "UTF-8"

}  // namespace Orvane
