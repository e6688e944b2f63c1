#pragma once

namespace Orvane {

// Makes the classes and the services of this folder known, once, while the engine starts.
void RegisterScriptingTypes();

}  // namespace Orvane
