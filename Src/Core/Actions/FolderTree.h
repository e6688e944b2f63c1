#pragma once

#include "Core/Actions/Action.h"
#include "Runtime/TreeDeletion.h"

namespace Orvane {

// ---- Finding ----

// What a text such as "/src/*.cpp" names: what is in a folder and matches a mask. Only "*" and "?" make a
// mask of the last part; any other is the name of one file, exactly as it is written.
struct TFileSpec {
  explicit TFileSpec(const TExpanded& spec) : TFileSpec(spec, spec.Value) {}
  // `written` is the setting before its references were expanded. When only a value brings a "*", such as the
  // path that a loop gives, and there is a file of that very name, the file is meant, and not all that match.
  TFileSpec(const TExpanded& spec, TextView written);
  static bool HasWildcards(TextView text) { return text.find_first_of(u"*?") != TextView::npos; }
  TExpanded PathOf(TextView below) const;  // of what lies there, below the folder
  TExpanded PathIn(const TExpanded& other, TextView below) const;  // of the same in another folder

  TExpanded Place() const;  // the file of that name, or the folder of the mask

  TExpanded Folder;  // empty: that of the process
  Text Mask;
  bool IsName;  // the mask is the name of one file

private:
  bool FHidesNames;  // a secret is in the mask, and so in what matches it
};

// Blanks around a path are slips of the pen, unless there is a file with that very name.
TExpanded WithoutStrayBlanks(const TExpanded& path);

struct TWalkOptions {
  bool Recurses = false;
  bool EntersHidden = false;  // also folders that are hidden or of the system
  std::function<bool(const Text& folder)> MayEnter = {};
};
// Visits all files and folders that are asked for, those of a folder before those of its subfolders. `visit` gets
// their paths below the folder. Linked folders aren't entered, and the log says so. What is there but can't be
// named is an error. A stop fails the action.
void ForEachMatch(TPMAction& action, const TFileSpec& spec, const TWalkOptions& options,
                  const std::function<void(const Text& below, const TFileEntry& entry)>& visit);
// The folders in a folder, with links to some; none when it doesn't exist.
std::vector<TFileName> SubfoldersOf(const Text& folder, bool withHidden);

// ---- Deleting ----

// As `FileSystem::DeleteContent`, until the action is stopped. A subfolder that resists gets a second chance; then that
// is an error.
int32_t EmptyFolder(TPMAction& action, const Text& folder, TDeletionOptions options);
// Deletes an empty folder, with a second try after as many milliseconds.
inline constexpr int64_t cPauseBeforeRetry = 1000;
void DeleteFolder(TPMAction& action, const Text& folder, int64_t pause = cPauseBeforeRetry);

}  // namespace Orvane
