/*
 * Walks the folders below the start of an include pattern and hands matching items to the
 * callback. Find sets the start, Walk goes down the tree, and Collect tests the items of one
 * folder against the include pattern and the excluded masks. The listings are kept in FFolders
 * between calls of Find, and the marks on their items are what stops a second pattern from finding
 * a file again. A stop signal from the action ends the walk early without an error.
 */
#include "Core/ProjectObjects/FileSets/FileSetWalk.h"

#include "Core/ProjectObjects/ActionInternal.h"
#include "Core/Utils/Files/FileMask.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <cerrno>

namespace Orvane {
namespace {

// A folder counts when its path ends in the filter, or with Recurse also when the filter lies
// further up. For the filter "\obj\", "\src\obj\" collects either way, but "\src\obj\x\" only with
// Recurse.
bool CollectsIn(const TIncludePattern& include, TextView relative) {
  const Text& filter = include.Pattern.FolderFilter;
  return filter.empty() || EndsText(relative, filter) || (include.Recurse && PosText(filter, relative) > 0);
}

bool IsIncluded(const TIncludePattern& include, const TFileName& item) {
  if (include.Included != TIncludedAttributes::FilesAndDirectories &&
      item.IsDirectory != (include.Included == TIncludedAttributes::DirectoriesOnly))
    return false;
  return FileSystem::MatchesMask(item.Name, include.Pattern.Mask) && !Trim(item.Name).empty();
}

}  // namespace

void TFileSetWalk::Find(const TIncludePattern& include) {
  // The trailing separator matters: names are appended to the folder directly, and Walk copies its
  // last character to end the paths of inner folders.
  FStart = Path::WithSeparator(Path::Join(FOptions.BaseFolder, include.Pattern.StartFolder));
  Walk(include, FStart, u"\\");
}

void TFileSetWalk::Walk(const TIncludePattern& include, const Text& folder, const Text& relative) {
  if (IsStopped()) return;
  if (CollectsIn(include, relative)) Collect(include, folder, relative);
  // Folders that a filter names may lie anywhere.
  if (!include.Recurse && include.Pattern.FolderFilter.empty()) return;
  // The recursion adds folders to FFolders while this loop runs. That is sound because an
  // unordered_map keeps references to its elements valid when it grows.
  for (TItem& item : ItemsOf(folder)) {
    if (!item.IsDirectory) continue;
    Text inner = Concat({relative, item.Name, u"\\"});
    // Comes before the reports, so that an excluded folder causes no warning.
    if (IsDirectoryExcluded(inner)) continue;
    if (!item.IsEnterable && (include.Recurse || CollectsIn(include, inner))) ReportLinkedFolder(folder, item);
    if (!item.IsEnterable) continue;
    if (item.IsReachable) Walk(include, Concat({folder, item.Name, TextView(&folder.back(), 1)}), inner);
    else ReportUnreachable(folder, item);
  }
}

void TFileSetWalk::Collect(const TIncludePattern& include, const Text& folder, const Text& relative) {
  // Files are excluded by their path below the base folder, folders by their path below the start of the
  // walk.
  Text folderInBase = include.Pattern.StartFolder + relative;
  // Depends on the folder alone, so it is worked out once and not for each item. With the start
  // folder "src" and "\a\" below it, the path tested is "src\a\".
  std::vector<TextView> excluded = MasksExcludedIn(folderInBase);
  for (TItem& item : ItemsOf(folder)) {
    if (IsStopped()) return;
    if (item.IsDone || !IsIncluded(include, item)) continue;
    if (std::ranges::any_of(excluded, [&](TextView mask) { return MatchesFileMask(item.Name, mask); }))
      continue;
    if (!item.IsReachable) {
      ReportUnreachable(folder, item);
      continue;
    }
    // Set on the cached item, so a later pattern that reaches the same folder path skips it.
    item.IsDone = true;
    FFound(folder, item.Name);
  }
}

TFileSetWalk::TItems& TFileSetWalk::ItemsOf(const Text& folder) {
  auto [found, isNew] = FFolders.try_emplace(folder);
  if (isNew) found->second = ReadItems(folder);
  return found->second;
}

TFileSetWalk::TItems TFileSetWalk::ReadItems(const Text& folder) const {
  TItems items;
  try {
    for (TFileName& name : FileSystem::ListNames(folder)) {
      // Has to come before the push_back, which moves the name away.
      bool isEnterable = IsEnterable(folder, name);
      items.push_back({std::move(name), isEnterable});
    }
  } catch (const EOSError& refusal) {
    // A folder that doesn't exist counts as empty, so a pattern may name one that isn't there yet.
    const bool isMissing = refusal.Code() == ENOENT || refusal.Code() == ENOTDIR;
    const Text name = Path::Name(Path::WithoutSeparator(folder));
    const bool isOfFileSystem = name == u"lost+found";  // nobody has files there
    if (isMissing || isOfFileSystem) return items;
    if (folder == FStart) throw;  // no pattern leaves it out
    throw Exception(Concat({refusal.Message(), u". To leave this folder out, add \"", name,
                            u"/\" to the EXCLUDEPATTERNLIST"}));
  }
  return items;
}

// The cheap tests come first; the file system is asked for attributes only when hidden folders are
// left out and the name has no leading dot.
bool TFileSetWalk::IsEnterable(const Text& folder, const TFileName& item) const {
  if (!item.IsDirectory || item.IsLink) return false;
  if (FOptions.EntersHiddenFolders) return true;
  if (item.Name.starts_with(u'.')) return false;
  using enum TFileAttribute;
  auto entry = FileSystem::Find(folder + item.Name);
  // An entry that can't be found counts as enterable; if the folder is gone, ReadItems makes an
  // empty list of it.
  return !entry || (entry->Attributes * TFileAttributes{faHidden, faSystem}).IsEmpty();
}

bool TFileSetWalk::IsDirectoryExcluded(TextView relative) const {
  return std::ranges::any_of(FOptions.Excluded, [&](const TFilePattern& pattern) {
    // A pattern with a mask excludes files, not the folder, and is left to MasksExcludedIn.
    if (!pattern.Mask.empty()) return false;
    return SameText(pattern.StartFolder + u"\\", relative) || PosText(pattern.FolderFilter, relative) > 0;
  });
}

// The views point into FOptions, which is const and lives as long as the walk.
std::vector<TextView> TFileSetWalk::MasksExcludedIn(TextView folderInBase) const {
  std::vector<TextView> masks;
  for (const TFilePattern& pattern : FOptions.Excluded) {
    bool isHere = pattern.StartFolder.empty() || SameText(pattern.StartFolder + u"\\", folderInBase);
    bool isInSuch = pattern.FolderFilter.empty() || PosText(pattern.FolderFilter, folderInBase) > 0;
    if (!pattern.Mask.empty() && isHere && isInSuch) masks.push_back(pattern.Mask);
  }
  return masks;
}

bool TFileSetWalk::IsStopped() const { return FOptions.Action && FOptions.Action->IsStopSignalled(); }

void TFileSetWalk::ReportUnreachable(const Text& folder, TItem& item) const {
  if (FOptions.Action && !item.IsDone)
    FOptions.Action->SendMessage(
        Concat({u"Left out \"", folder, item.Name, u"\": a name must be UTF-8, without a \"\\\""}),
        TStatusTag::Warning);
  // Marked even without an action, so later patterns neither report nor collect it.
  item.IsDone = true;
}

// A copy of the files will lack what is in it.
void TFileSetWalk::ReportLinkedFolder(const Text& folder, TItem& item) const {
  const bool isWanted = item.IsLink && (FOptions.EntersHiddenFolders || !item.Name.starts_with(u'.'));
  // Has a mark of its own instead of IsDone, because the link itself may still be collected as a
  // directory.
  if (!isWanted || std::exchange(item.IsToldLink, true) || !FOptions.Action) return;
  FOptions.Action->SendMessage(Concat({u"Linked folder isn't entered : ", folder, item.Name}),
                               TStatusTag::Warning);
}

}  // namespace Orvane
