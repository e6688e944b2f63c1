#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

// Where the IDEs look for units, as their users have set it. Empty where there is no such IDE.
namespace Orvane::Delphi {

Text GetLibraryPathFromRegistry(TCompilerVersion version, TPlatform platform);
Text GetDebugDCUPathFromRegistry(TCompilerVersion version, TPlatform platform);  // units with debug information
Text GetTranslatedLibraryPathFromRegistry(TCompilerVersion version, TPlatform platform);

// Versions before XE2 have one library path, the others one for each platform that they or their successors know.
bool HasLibraryPath(TCompilerVersion version, TPlatform platform);
TextView LibraryNameOf(TPlatform platform);  // as the IDE and stored options spell it

}  // namespace Orvane::Delphi
