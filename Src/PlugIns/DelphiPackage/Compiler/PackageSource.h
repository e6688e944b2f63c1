#pragma once

#include "PlugIns/DelphiPackage/Settings/CompilerOptions.h"

// The source of a package (".dpk") has compiler directives of its own, and those win over the configuration file.
// So they are made to say what the options say for as long as the compiler runs.
namespace Orvane::Delphi {

// Keeps the source as it was in a file beside it (".bak"), and what the compiler is given in another, which stays
// (".modified"). What fails raises, and leaves the source as it is.
void UpdatePackageSource(const Text& file, TCompilerVersion version, const TDelphiCompilerOptions& options);
void RestorePackageSource(const Text& file);

}  // namespace Orvane::Delphi
