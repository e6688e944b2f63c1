#pragma once

namespace Orvane {

// Makes the stored classes and the services of this folder known, once, while the engine starts.
void RegisterSteppingTypes();

}  // namespace Orvane
