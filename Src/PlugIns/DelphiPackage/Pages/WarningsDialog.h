#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

namespace Orvane::Delphi {

// Lets the user say which warnings the compiler tells, and gives the changed list; the same one when that is
// cancelled. Its lines are those of TDelphiCompilerOptions.
Text EditCompilerWarnings(TCompilerVersion version, const Text& warnings);

}  // namespace Orvane::Delphi
