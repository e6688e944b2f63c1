#pragma once

namespace Orvane {

// Makes the build context known to native code, and its classes to scripts; once, while the engine starts.
void RegisterBuildContextTypes();

}  // namespace Orvane
