#pragma once

namespace Orvane {

// Makes the services of this folder known, once, while the engine starts. The options sets of the engine
// itself are registered by hosts that use them.
void RegisterOptionTypes();

}  // namespace Orvane
