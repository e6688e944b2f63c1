#include "Core/Actions/Packages/PackageExports.h"

// Built into every package, for those that have nothing to do here. `Initialize` is also what the engine
// tells an action package by.
[[gnu::weak]] void Initialize() {}
[[gnu::weak]] void Finalize() {}
