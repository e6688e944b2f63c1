/*
 * Builds the list of paths that a loop runs over, either from a folder and a mask, from a file
 * set, or from the subfolders of a folder. BeforeFirstIteration expands the settings, notes in
 * FIsSecret whether the paths are secret, searches, hands the result to SetItems and logs it. The
 * file iterator can read its set again after each pass, and then changes only the part of FItems
 * that still lies ahead. The setters keep the flags for paths and recursion consistent, and the
 * two page functions repeat these rules on the check boxes.
 */
#include "PlugIns/FileAndMiscPackage/Iterators/FileIterators.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/FolderTree.h"
#include "Core/Actions/MessageGroup.h"
#include "Core/Actions/ProjectObjectInUse.h"
#include "Core/ProjectObjects/FileSets/FileSet.h"
#include "Runtime/Numbers.h"
#include "Runtime/Path.h"

#include <algorithm>
#include <unordered_set>

namespace Orvane::Files {

// Only warns: a missing folder is no error here. The log gets the TExpanded itself and not its
// text, so it still knows whether the value is secret.
void TPathIterator::WarnIfMissing(const TExpanded& path) {
  if (!path.empty() && !FileSystem::Find(path.Value, false))
    LogWarning(path, u" does not exist", ButThereIsAmongFew(path), u".");
}

// ---- File/Fileset Iterator ----

void TFileIterator::Describe(ClassBuilder<TFileIterator>& c) {
  using T = TFileIterator;
  c.Base<TItemIterator>()
      .Title(u"File/Fileset Iterator", u"FileSpec")
      .HelpPage(950, u"Plugins\\FileIterator.html");
  c.Published(u"FileSpec", &T::FFileSpec);
  c.Published(u"Recurse", &T::FRecurse, &T::SetRecurse).Default();
  c.Published(u"IncludeFilePath", &T::FIncludeFilePath, &T::SetIncludeFilePath).Default();
  c.Published(u"FileCount", &T::GetFileCount);
  c.Published(u"FileIndex", &T::GetFileIndex);
  c.Published(u"FindAnyFile", &T::FFindAnyFile).Default();
  c.Published(u"UseFileSet", &T::FUseFileSet).Default();
  c.Published(u"FileSetName", &T::FFileSetName);
  c.Published(u"FileSetRefreshBefore", &T::FFileSetRefreshBefore).Default();
  c.Published(u"FileSetRefreshAfterEach", &T::FFileSetRefreshAfterEach).Default();
  c.Published(u"StrictExtensionMatch", &T::FStrictExtensionMatch).Default();
  c.Published(u"IncludeRelativePath", &T::FIncludeRelativePath, &T::SetIncludeRelativePath).Default();
  c.Published(u"IncludedAttributes", &T::FIncludedAttributes).Default();
  // Older projects store the attributes so.
  c.Computed<bool>(
       u"DirectoriesOnly",
       [](const T& t) { return t.FIncludedAttributes == TIncludedAttributes::DirectoriesOnly; },
       [](T& t, bool value) {
         // False means files only, not the default of files and directories, since the old flag
         // knew just these two cases.
         t.FIncludedAttributes =
             value ? TIncludedAttributes::DirectoriesOnly : TIncludedAttributes::FilesOnly;
       })
      .NotStored();
  // Each of these tests returns true when the setting is in order. The first two take turns: with
  // UseFileSet on, the file spec may be empty, and with it off, the name of the set may be.
  c.Required(u"File Spec", u"File Spec has not been set",
             [](const T& t) { return t.FUseFileSet || !t.FFileSpec.empty(); });
  c.Required(u"FileSet", u"FileSet name has not been set",
             [](const T& t) { return !t.FUseFileSet || !t.FFileSetName.empty(); });
  // The setters already keep the two apart. Both may be off, and then the variable gets the name
  // alone.
  c.Required(u"Include Path", u"Can not include the path and relative path at the same time.",
             [](const T& t) { return !t.FIncludeFilePath || !t.FIncludeRelativePath; });
  c.Hide({u"FileIndex", u"FileCount"});
  c.Captions({u"[File/Fileset Iterator]", u"FileSpec=File Spec", u"Recurse=Recurse",
              u"IncludeFilePath=Include File Path", u"FindAnyFile=Find Any File", u"UseFileSet=Use FileSet",
              u"FileSetName=FileSet Name", u"FileSetRefreshBefore=Refresh FileSet Before",
              u"FileSetRefreshAfterEach=Refresh FileSet After"});
  c.Help({u"FileSpec=A folder and a mask, such as /src/*.c",
          u"Recurse=The folders below, too. The value is always the whole path then. Not for file sets",
          u"FindAnyFile=Include hidden and system files in the search. Counts with FilesOnly and "
          u"DirectoriesOnly; else they are always there",
          u"IncludedAttributes=Files, folders, or both. Counts with FileSpec"});
}

Text TFileIterator::GetFormattedDescription() const {
  return FUseFileSet ? Concat({u"Iterate FileSet [ ", FFileSetName, u" ]"})
                     : TItemIterator::GetFormattedDescription();
}

// Only one of the three ways to tell a file holds; and names alone say little of files in subfolders.
void TFileIterator::SetRecurse(bool value) {
  FRecurse = value;
  // Goes through the setter so that the relative path is switched off as well. Turning recursion
  // off leaves the path as it is.
  if (value) SetIncludeFilePath(true);
}

void TFileIterator::SetIncludeFilePath(bool value) {
  FIncludeFilePath = value;
  if (value)
    FIncludeRelativePath = false;
  else
    FRecurse = false;
}

void TFileIterator::SetIncludeRelativePath(bool value) {
  FIncludeRelativePath = value;
  // Switching the path off also ends recursion: with Recurse and IncludeFilePath on, a call with
  // true leaves only the relative path on.
  if (value) SetIncludeFilePath(false);
}

// Fills FItems for the whole loop. Failures in reading the set, expanding the spec and searching
// go through TryOrEndLoop, each with its own complaint.
bool TFileIterator::BeforeFirstIteration() {
  // The flag may still be set from an earlier run with a secret file spec. Paths from a file set
  // aren't marked as secret.
  FIsSecret = false;
  if (FUseFileSet) {
    SetItems(TryOrEndLoop(u"Error while evaluating fileset : ",
                          [&] { return ReadFileSet(FFileSetRefreshBefore); }));
    // Opened after SetItems because its title tells the number of files. It lasts to the end of
    // this block, so the list is logged within it.
    TMessageGroup group(
        *this, Concat({u"FileSet ", FFileSetName, u" contents (", UIntToText(FItems.size()), u" files)"}));
    LogItems();
  } else {
    const TExpanded spec =
        TryOrEndLoop(u"Error Setting File Spec : ", [&] { return ExpandText(FFileSpec); });
    // The spec can hold an expression that expands to nothing, which the check in Describe can't
    // see. If a set is named all the same, the message points to the switch that was left off.
    if (spec.empty())
      throw EIteratorException(FFileSetName.empty() ? u"File Spec is empty"
                                                    : u"File Spec is empty. FileSetName needs UseFileSet = True");
    // Must be set before LogItems, which passes the flag on with the paths through GetValueTraits.
    FIsSecret = spec.IsSecret();
    LogInfo(u"Searching for Files...");
    const TFileSpec files(spec, FFileSpec);
    // A spec with a mask can't be looked up as a file, so its folder is checked instead.
    WarnIfMissing(files.IsName ? spec : files.Folder);
    SetItems(TryOrEndLoop(u"Error while searching for files : ", [&] { return FindFiles(files); }));
    LogInfo(u"Found ", UIntToText(FItems.size()), u" Files.");
    LogItems();
  }
  // A stop may have been asked for while the search or the refresh was running.
  return !IsStopSignalled();
}

// Collects the matches in the order in which ForEachMatch reports them. IncludeRelativePath isn't
// looked at here, so with it on the names alone are returned.
std::vector<Text> TFileIterator::FindFiles(const TFileSpec& spec) {
  // IsWanted takes hidden entries too when files and directories are both asked for, so hidden
  // folders must be entered then, even with FindAnyFile off.
  const bool entersHidden = FFindAnyFile || FIncludedAttributes == TIncludedAttributes::FilesAndDirectories;
  const Text extension = Path::Extension(spec.Mask);
  std::vector<Text> paths;
  ForEachMatch(*this, spec, {.Recurses = FRecurse, .EntersHidden = entersHidden},
               [&](const Text& below, const TFileEntry& entry) {
                 if (!IsWanted(entry)) return;
                 // Compares the extension of the name with that of the mask: for *.htm, a match
                 // called page.html is dropped.
                 if (FStrictExtensionMatch && !SameText(Path::Extension(entry.Name), extension)) return;
                 // The name alone can't tell files of different subfolders apart, which is why
                 // SetRecurse switches the path on.
                 paths.push_back(FIncludeFilePath ? spec.PathOf(below).Value : entry.Name);
               });
  return paths;
}

// With files and directories both wanted, everything passes, hidden or not. Otherwise the kind
// must fit, and hidden or system entries need FindAnyFile: a hidden file under FilesOnly is
// dropped without it.
bool TFileIterator::IsWanted(const TFileEntry& entry) const {
  if (FIncludedAttributes == TIncludedAttributes::FilesAndDirectories) return true;
  const bool wantsFolders = FIncludedAttributes == TIncludedAttributes::DirectoriesOnly;
  return entry.IsDirectory() == wantsFolders && (FFindAnyFile || !entry.IsHiddenOrSystem());
}

// The files of the set, in the form in which the variable gets them.
std::vector<Text> TFileIterator::ReadFileSet(bool refreshes) {
  // Holds the set until the function returns, since the loop below still asks it for its base
  // folder.
  const TProjectObjectInUse<TPMFileSetObject> files(*this, FFileSetName, cFileSetCategory,
                                                    Concat({u"FileSet \"", FFileSetName, u"\" not found."}));
  if (refreshes) {
    LogInfo(u"Refreshing fileset...");
    files->RefreshFileSet(this);
  }
  // The paths are shortened in this local vector, so the set itself keeps its whole paths.
  std::vector<Text> paths = files->GetPaths();
  for (Text& path : paths) {
    // The relative path goes first, then the whole path, which stays untouched, then the name.
    // With the base folder /src, the file /src/a/b.c becomes a/b.c, /src/a/b.c or b.c.
    if (FIncludeRelativePath)
      path = Path::Relative(path, files->GetExpandedBaseDirectory());
    else if (!FIncludeFilePath)
      path = Path::Name(path);
  }
  return paths;
}

void TFileIterator::AfterEachIteration() {
  if (FUseFileSet && FFileSetRefreshAfterEach) TakeChangesOfFileSet();
}

// Files that the loop has visited stay in the list, and aren't visited again.
void TFileIterator::TakeChangesOfFileSet() {
  // Comes in the same form as the entries of FItems, because ReadFileSet shortens both by the same
  // flags. Without that, the comparisons below would find nothing in common.
  const std::vector<Text> current = TryOrEndLoop({}, [&] { return ReadFileSet(true); });
  const std::unordered_set<Text> present(current.begin(), current.end());
  // The current iteration counts from 1, so it is also the index of the first entry not yet
  // visited: in pass 2 of A B C D, this points to C. The minimum keeps the iterator within the
  // list.
  const auto next = FItems.begin() + std::min<ptrdiff_t>(GetCurrentIteration(), std::ssize(FItems));
  // Looks only at entries from next on, so the visited ones keep their places and the iteration
  // number still fits. The order of those that stay doesn't change.
  const auto kept = std::remove_if(next, FItems.end(), [&](auto& path) { return !present.contains(path); });
  // Counted before the erase, which makes the iterator kept invalid.
  const auto removed = FItems.end() - kept;
  FItems.erase(kept, FItems.end());
  // Holds the visited entries too, or they would be added again as new. If the set holds B D E
  // after pass 2 of A B C D, then C goes, E is appended, and the list is A B D E.
  std::unordered_set<Text> known(FItems.begin(), FItems.end());
  int32_t added = 0;
  for (const Text& path : current)
    if (known.insert(path).second) FItems.push_back(path), added++;
  if (removed > 0) LogInfo(IntToText(removed), u" file(s) no longer appear in the fileset.");
  if (added > 0) LogInfo(IntToText(added), u" new file(s) found in the fileset.");
  // The loop has to learn the new length, or it would go on with the old one and run past the end
  // or miss the new files.
  SetIterationCount(int32_t(FItems.size()));
}

void TFileIterator::AfterLastIteration() {
  // The refreshes may have changed the list since BeforeFirstIteration logged it, so it is logged
  // once more.
  if (FFileSetRefreshAfterEach) {
    LogInfo(u"Final file list which was iterated (after all intermediate updates):");
    LogItems();
    LogInfo(u"(", UIntToText(FItems.size()), u" files.)");
  }
  TItemIterator::AfterLastIteration();
}

// Lays out the form. The two radio buttons belong to the same property, UseFileSet, one for each
// of its values.
void FileIteratorPage(PageBuilder& p) {
  p.Section(u"File source");
  TControl& usesSpec = p.Radio(u"UseFileSet", u"False", u"Iterate file spec (ie c:\\MyDir\\*.exe)");
  TControl& spec = p.FileEdit(u"FileSpec", u"Select File", u"All Files(*.*)|*.*");
  spec.Hint = u"File Spec";
  TControl& recurse = p.Check(u"Recurse", u"Recurse");
  p.Check(u"StrictExtensionMatch", u"Strict extension match");
  p.Choice(u"IncludedAttributes", {std::begin(cIncludedAttributesTexts), std::end(cIncludedAttributesTexts)});
  TControl& findsAny = p.Check(u"FindAnyFile", u"Include hidden and system files");
  TControl& usesSet = p.Radio(u"UseFileSet", u"True", u"Iterate FileSet");
  TControl& set = p.FileSetList(u"FileSetName", {}, PageBuilder::Unset::ShowsEmpty);
  TControl& before = p.Check(u"FileSetRefreshBefore", u"Refresh FileSet contents before first iteration");
  TControl& after = p.Check(u"FileSetRefreshAfterEach", u"Refresh FileSet contents after each iteration");
  p.Section(u"Iterator variable to set");
  p.VariableList(u"PMVariable");
  TControl& path = p.Check(u"IncludeFilePath", u"Include path when setting variable");
  TControl& relative = p.Check(u"IncludeRelativePath", u"Include relative path when setting variable");
  p.Note(u"Only available on FileSets. Uses base folder of FileSet to determine relative path.");

  for (TControl* control : {&spec, &recurse, &findsAny}) p.EnabledWhile(*control, usesSpec);
  // The relative path goes with the set, as FindFiles has no use for it.
  for (TControl* control : {&set, &before, &after, &relative}) p.EnabledWhile(*control, usesSet);
  // The same rule as in SetRecurse, so the user sees at once what the setter would do.
  p.WhenChanged(recurse, [&] {
    if (recurse.GetChecked()) path.SetChecked(true);
  });
  // Follows SetIncludeFilePath: with the path on, the relative path goes off; with it off,
  // recursion does.
  p.WhenChanged(path, [&] { (path.GetChecked() ? relative : recurse).SetChecked(false); });
  p.WhenChanged(relative, [&] {
    if (relative.GetChecked())
      path.SetChecked(false);
    else
      recurse.SetChecked(false);
  });
  // The setters change each other's flags, so the order counts. IncludeRelativePath comes after
  // Recurse and IncludeFilePath: when it is set to true, it clears both, whatever was written
  // before.
  p.WriteOrder(
      u"PMVariable FileSpec Recurse StrictExtensionMatch IncludeFilePath FindAnyFile UseFileSet FileSetName "
      u"FileSetRefreshBefore FileSetRefreshAfterEach IncludeRelativePath IncludedAttributes");
}

// ---- Folder Iterator ----

void TFolderIterator::Describe(ClassBuilder<TFolderIterator>& c) {
  using T = TFolderIterator;
  c.Base<TItemIterator>()
      .Title(u"Folder Iterator", u"StartingFolder")
      .HelpPage(3210, u"Plugins\\FolderIterator.html");
  c.Published(u"VariableName", &T::GetVariableName, &T::SetVariableName);
  c.Published(u"StartingFolder", &T::FStartingFolder);
  c.Published(u"Recurse", &T::FRecurse, &T::SetRecurse).Default();
  c.Published(u"IncludeFolderPath", &T::FIncludeFolderPath, &T::SetIncludeFolderPath).Default();
  c.Published(u"IncludeHiddenSystem", &T::FIncludeHiddenSystem).Default();
  c.Required(u"Starting Folder", u"A starting folder has not been set", &T::FStartingFolder);
  c.Captions({u"[Folder Iterator]", u"VariableName=Iterator Variable", u"StartingFolder=Starting Folder",
              u"Recurse=Recurse", u"IncludeFolderPath=Include Folder Path",
              u"IncludeHiddenSystem=Include Hidden and System"});
  c.Help({u"StartingFolder=Enter the root folder to begin the search from.",
          u"Recurse=The folders below, too. The value is always the whole path then"});
}

// The name is kept in PMVariable of the base; this property publishes the same value as
// VariableName, so there is no second copy to keep in step.
TVariableName TFolderIterator::GetVariableName() const {
  TVariableName name;
  name.assign(GetPMVariable());
  return name;
}

void TFolderIterator::SetRecurse(bool value) {
  FRecurse = value;
  if (value) FIncludeFolderPath = true;
}

// Together with SetRecurse, this keeps the rule that recursion implies whole paths.
void TFolderIterator::SetIncludeFolderPath(bool value) {
  FIncludeFolderPath = value;
  if (!value) FRecurse = false;
}

bool TFolderIterator::BeforeFirstIteration() {
  const TExpanded start = ExpandRequired(u"Starting Folder", FStartingFolder);
  // Must come before LogItems, as in the file iterator: folders found below a secret folder are
  // secret as well.
  FIsSecret = start.IsSecret();
  LogInfo(u"Searching for Folders...");
  WarnIfMissing(start);
  // Collected in a local list, so FItems isn't touched when the search fails halfway.
  std::vector<Text> folders;
  TryOrEndLoop(u"Error while searching for folders : ", [&] { AddFoldersIn(start.Value, folders); });
  SetItems(std::move(folders));
  TMessageGroup group(*this, Concat({u"Found ", UIntToText(FItems.size()), u" Folders"}));
  LogItems();
  return true;
}

// Each folder stands before those in it.
void TFolderIterator::AddFoldersIn(const Text& folder, std::vector<Text>& folders) const {
  // Only the reading of this one folder is wrapped. The recursive call stands outside, so an error
  // names the folder that failed and not each of its parents as well.
  const auto subfolders = TryOrRaise(Concat({u"Cannot read folder \"", folder, u"\": "}),
                                     [&] { return SubfoldersOf(folder, FIncludeHiddenSystem); });
  for (const TFileName& item : subfolders) {
    // Asked before each folder, as a deep tree can take long. The exception leaves all levels of
    // the recursion at once.
    if (IsStopSignalled() || IsTerminated()) throw EIteratorException(u"Stopping folder search.");
    const Text path = Path::Join(folder, item.Name);
    // Ends the whole search rather than leaving the folder out unnoticed.
    if (!item.IsReachable) throw EIteratorException(Concat({u"The name of a file can't be used : ", path}));
    folders.push_back(FIncludeFolderPath ? path : item.Name);
    // A link is listed but not entered: one that points to a folder above it would make the
    // recursion endless.
    if (FRecurse && !item.IsLink) AddFoldersIn(path, folders);
  }
}

void FolderIteratorPage(PageBuilder& p) {
  p.Section(u"Starting folder");
  p.FolderEdit(u"StartingFolder", u"Select Directory").Hint = u"Starting Directory";
  p.Section(u"Options");
  TControl& recurse = p.Check(u"Recurse", u"Recurse");
  TControl& path = p.Check(u"IncludeFolderPath", u"Include path");
  p.WhenChanged(recurse, [&] {
    if (recurse.GetChecked()) path.SetChecked(true);
  });
  // Mirrors SetIncludeFolderPath, as the rule above mirrors SetRecurse.
  p.WhenChanged(path, [&] {
    if (!path.GetChecked()) recurse.SetChecked(false);
  });
  p.Check(u"IncludeHiddenSystem", u"Iterate hidden and system directories");
  p.Section(u"Iterator variable");
  p.VariableList(u"VariableName");
}

}  // namespace Orvane::Files
