#pragma once

#include "Runtime/Text.h"

namespace Orvane {

// A new random identifier: "{9B0E3C1A-52D7-4C0F-8A63-7E1F0B2D4C55}".
Text NewGUIDString();

}  // namespace Orvane
