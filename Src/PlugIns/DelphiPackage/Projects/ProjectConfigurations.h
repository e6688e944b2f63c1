#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerVersions.h"

namespace Orvane::Delphi {

// The names that a project's settings file has, such as "Debug" and "Release"; none before Delphi 2007.
// Raises when the file can't be read.
std::vector<Text> LoadProjectConfigurations(TextView settingsFile, TCompilerVersion version);

}  // namespace Orvane::Delphi
