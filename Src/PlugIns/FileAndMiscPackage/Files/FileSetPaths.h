#pragma once

#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"

namespace Orvane::Files {

// What a file set of the project holds, as it was found last. Without such a set the action fails with the
// complaint.
inline std::vector<Text> PathsOfFileSet(const TPMAction& action, const Text& name, TextView complaint) {
  return TProjectObjectInUse<TPMFileSetObject>(action, name, cFileSetCategory, complaint)->GetPaths();
}
// The same without the folders in it.
inline std::vector<Text> FilesOfFileSet(TPMAction& action, const Text& name, TextView complaint) {
  return TProjectObjectInUse<TPMFileSetObject>(action, name, cFileSetCategory, complaint)->GetPathsOfFiles(action);
}

}  // namespace Orvane::Files
