#pragma once

namespace Orvane {

// Switches the support for managed code on. A host calls it once, after InitCore and before it loads packages. It
// raises where the framework isn't installed.
namespace CLRHostReg {
void PMRegister();
}

}  // namespace Orvane
