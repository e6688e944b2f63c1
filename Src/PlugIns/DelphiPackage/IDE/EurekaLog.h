#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

namespace Orvane::Delphi {

// EurekaLog adds the logging of exceptions to programs; a compiler of its own does it. This is the one for
// that IDE, of the newest EurekaLog that is installed; empty when there is none.
Text FindEurekaLogCompiler(TCompilerVersion version);

}  // namespace Orvane::Delphi
