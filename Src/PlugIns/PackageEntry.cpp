#include "Core/Actions/Packages/PackageExports.h"

// Built into every package, for packages without an `Initialize` of their own. `Initialize` is also what the
// engine tells an action package by.
[[gnu::weak]] void Initialize() {}
[[gnu::weak]] void Finalize() {}
