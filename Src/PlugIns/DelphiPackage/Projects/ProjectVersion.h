#pragma once

#include "Core/ProjectObjects/VersionInfoContainer.h"
#include "PlugIns/DelphiPackage/Projects/ProjectSettings.h"

// The version of the program that a project builds, as its settings file has it. What fails raises.
namespace Orvane::Delphi {

enum class TVersionParts { Numbers, All };

void LoadVersionInfo(TextView projectFile, const TBuildTarget& target, TVersionParts parts,
                     TVersionInfoContainer& info);

// Puts values in the place of references.
using TExpandExpression = std::function<Text(const Text& value)>;
// The file belongs to the user's sources: only changed values are written, and all else stays as it was.
void SaveVersionInfo(TextView projectFile, const TBuildTarget& target, TVersionParts parts,
                     const TVersionInfoContainer& info, const TExpandExpression& expand);

}  // namespace Orvane::Delphi
