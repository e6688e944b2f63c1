#pragma once

#include "Core/Actions/Action.h"
#include "Runtime/FileSystem.h"

namespace Orvane {

// The files of a folder whose names match the mask, but for those of the system; none when there is no such folder.
std::vector<TFileEntry> FilesMatching(TextView folder, TextView mask);

// Visits all files below a folder, those of a folder before those of its subfolders, until the action is stopped.
// Linked folders are not entered.
void ForEachFileBelow(const TPMAction& action, const Text& folder, TextView mask,
                      const std::function<void(const Text& path, const TFileEntry& file)>& visit);

struct TDeletionOptions {
  bool LogsEach = false;
  int64_t PauseBeforeEachFolder = 0;  // in milliseconds
};
// Deletes all that is in the folder, also what is read-only or hidden, and counts the files. Of links, only the link
// goes. A subfolder that resists gets a second chance; then that is an error.
int32_t EmptyFolder(TPMAction& action, const Text& folder, const TDeletionOptions& options = {});
void DeleteFolder(TPMAction& action, const Text& folder);  // an empty one, with the same second chance

}  // namespace Orvane
