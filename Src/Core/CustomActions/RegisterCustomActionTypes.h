#pragma once

namespace Orvane {

// Makes the services of this folder known, once, while the engine starts.
void RegisterCustomActionTypes();

}  // namespace Orvane
