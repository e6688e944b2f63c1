#pragma once

namespace Orvane {

// Makes the classes of this folder known, once, while the engine starts.
void RegisterTargetTypes();

}  // namespace Orvane
