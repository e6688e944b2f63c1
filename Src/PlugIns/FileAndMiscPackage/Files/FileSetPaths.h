#pragma once

#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"

namespace Orvane::Files {

// What a file set of the project holds, as it was found last. Without such a set the action fails with the
// complaint.
inline std::vector<Text> PathsOfFileSet(const TPMAction& action, const Text& name, TextView complaint) {
  return TProjectObjectInUse<TPMFileSetObject>(action, name, cFileSetCategory, complaint)->GetPaths();
}

}  // namespace Orvane::Files
