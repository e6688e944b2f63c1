#pragma once

#include "Core/Actions/Packages/PackageLoadContext.h"

// What the engine calls in an action package, and all that a package shows of itself. Each package defines
// PMRegister, and the other functions only if it needs them. When it raises while it loads, the host is told,
// and the engine goes on without it.
extern "C" {
[[gnu::visibility("default")]] void Initialize();  // once it is loaded
[[gnu::visibility("default")]] void PMRegister(const Orvane::TPackageLoadContext& context);
[[gnu::visibility("default")]] void Finalize();  // when the engine gives it up; its code stays
}
