#pragma once

#include "Runtime/FileSystem.h"

namespace Orvane {

class EOSError;

enum class TDeletionStep { EntersFolder, RemovesFolder, DeletesFile, HasDeletedFile };

struct TDeletionOptions {
  TReadOnlyFiles ReadOnlyFiles = TReadOnlyFiles::Resist;  // and read-only folders
  // Is told each step with the path below the folder. What it raises ends the deletion.
  std::function<void(TDeletionStep step, const Text& below)> Tell = {};
  // Is told of a subfolder that can't be removed. After that, there is a second try.
  std::function<void(const EOSError& refusal)> BeforeRetry = {};
};

namespace FileSystem {
// Deletes all that is in the folder, also what is hidden, and counts the files. Of links, only the link goes: also
// where others put one in place of a folder meanwhile.
int32_t DeleteContent(TextView folder, const TDeletionOptions& options);
// Deletes a file that was found below a folder, unless others have put a link in place of a folder on the way.
void DeleteFileBelow(TextView folder, TextView path);
}  // namespace FileSystem

}  // namespace Orvane
