#include "PlugIns/CDBurner2/ImageContent.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/FolderTree.h"
#include "Runtime/FileSystem.h"
#include "Runtime/NativePath.h"
#include "Runtime/Path.h"

#include <sys/stat.h>

namespace Orvane::Discs {
namespace {

// A folder of the disc, as images name it: "\Docs\New" is "Docs/New", and so is "C:\Docs\New".
Text PlaceOf(TextView destination) {
  const Text whole = ReplaceAll(destination, u"\\", u"/");
  const Text path = Path::Normalize(whole.substr(Path::Drive(whole).size()));
  const size_t start = path.find_first_not_of(u'/');
  return start == Text::npos || path == u"." ? Text() : Path::WithoutSeparator(path.substr(start));
}

// A folder as the log names it, however the user has written it: "\Docs\New".
TExpanded Told(const TExpanded& folder) {
  return folder.Changed([](const Text& path) { return u"\\" + ReplaceAll(path, u"/", u"\\"); });
}

bool IsPipeOrDevice(const Text& path) {
  struct stat info;
  return stat(ToNativePath(path).c_str(), &info) == 0 && !S_ISREG(info.st_mode) && !S_ISDIR(info.st_mode);
}

// The path below the base; for a path elsewhere, all but its drive.
TExpanded PlaceBelow(const Text& base, const Text& path) {
  const bool isBelow = !base.empty() && Path::IsWithin(path, base, Path::IgnoresCase(base));
  return TExpanded(
      PlaceOf(path.substr(isBelow ? Path::WithoutSeparator(base).size() : Path::Drive(path).size())));
}

}  // namespace

// File sets list folders, too.
void TImageContent::AddFileSet(const std::vector<Text>& paths, const Text& base) {
  for (const Text& path : paths) {
    StopIfTerminated();
    if (FileSystem::DirectoryExists(path)) ForceImageFolders(PlaceBelow(base, path).Value);
    else if (!FileSystem::FileExists(path)) TellMissing(TExpanded(path), u"Error : ");
    else if (AddFile(TExpanded(path), PlaceBelow(base, Path::Folder(path))) == TOutcome::Failed) Fail();
  }
}

void TImageContent::AddSelections(const TStrings& lines) {
  for (const TFileSelection& selection : TFileSelectionList(lines)) {
    StopIfTerminated();
    if (!selection.IsFolder) AddSelectedFile(selection);
    else if (selection.IsRegExpr) AddMatches(selection);
    else AddFolder(selection);
  }
}

// All matches go into one folder.
void TImageContent::AddMatches(const TFileSelection& selection) {
  const TExpanded folder = FAction.Expand(u"Path", selection.Path);
  const TExpanded pattern = FAction.Expand(u"Regular Expression", selection.GetRegExprPattern());
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination).Changed(PlaceOf);
  if (!FileSystem::DirectoryExists(folder.Value)) return TellMissing(folder);
  TStrings files;
  TFileSelection::ProcessFolder(
      files, folder.Value, {pattern.Value, selection.Recurse, selection.IsRegExpr, FRules.IncludeHiddenFiles});
  if (files.IsEmpty()) return TellNoMatch(folder, pattern);
  const size_t start = Path::WithSeparator(folder.Value).size();
  for (auto& file : files)
    AddFile(folder.Changed([&](const Text& shown) { return Path::Join(shown, file.String.substr(start)); }),
            destination);
}

void TImageContent::AddFolder(const TFileSelection& selection) {
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination).Changed(PlaceOf);
  const TExpanded mask = FAction.Expand(u"RegExpr", selection.GetRegExprPattern());
  const TExpanded folder = FAction.Expand(u"Path", selection.Path).Changed(Path::WithSeparator);
  if (!FileSystem::DirectoryExists(folder.Value)) return TellMissing(folder);
  const auto placeOf = [&](TextView below) {
    return destination.Changed(
        [&](const Text& place) { return Path::WithoutSeparator(Path::Join(place, below)); });
  };
  TExpanded files = folder;
  files.Append(mask);
  const TFileSpec spec(files);
  const TWalkOptions options{.Recurses = selection.Recurse,
                             .EntersHidden = FRules.IncludeHiddenFiles,
                             .MayEnter = [&](const Text& subfolder) {
                               ForceImageFolders(placeOf(subfolder.substr(folder.Value.size())).Value);
                               return true;
                             }};
  ForceImageFolders(destination.Value);
  bool isEmpty = true;
  ForEachMatch(FAction, spec, options, [&](const Text& below, const TFileEntry& entry) {
    const bool isHidden = entry.Attributes.Contains(TFileAttribute::faHidden);
    if (entry.IsDirectory() || (isHidden && !FRules.IncludeHiddenFiles)) return;
    isEmpty = false;
    AddFile(spec.PathOf(below), placeOf(Path::Folder(below)));
  });
  if (isEmpty) return TellNoMatch(folder, mask);
  if (FRules.ReportFilesAdded) FAction.LogInfo(u"Added FileSpec : ", files);
}

void TImageContent::AddSelectedFile(const TFileSelection& selection) {
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination).Changed(PlaceOf);
  const TExpanded file = FAction.Expand(u"Path", selection.Path);
  if (IsOldImage(file)) Fail(u"The image would take the place of a file that it shall hold: ", file);
  if (!FileSystem::FileExists(file.Value)) return TellMissing(file);
  const TOutcome outcome = AddFile(file, destination);
  if (outcome == TOutcome::PassedOver && FRules.FailIfFilesMissing) Fail();
  if (outcome == TOutcome::Added && FRules.ReportFilesAdded)
    FAction.LogInfo(u"Added File: ", file, u" to : ", Told(destination));
}

TImageContent::TOutcome TImageContent::AddFile(const TExpanded& file, const TExpanded& folder) {
  StopIfTerminated();
  if (IsOldImage(file)) {
    FAction.LogInfo(u"The old image isn't put into the new one: ", file);
    return TOutcome::PassedOver;
  }
  if (IsPipeOrDevice(file.Value)) {
    FAction.LogWarning(u"A disc holds no pipes and devices: ", file);
    return TOutcome::PassedOver;
  }
  const Text place = Path::Join(folder.Value, Path::Name(file.Value));
  if (const auto known = FFiles.find(place); known != FFiles.end() && known->second == file.Value)
    return TOutcome::Added;
  Ref<TFileStream> source;
  try {
    ForceImageFolders(folder.Value);
    source = Open(file.Value, place);
  } catch (const Exception& error) {
    FAction.LogInfo(u"Error adding file : ", file, u" to : ", Told(folder), CrLf, ReasonOf(error));
    const Text complaint = ShownTexts(u"Failed to add File: ", file, u" to : ", Told(folder));
    if (FRules.FailIfFilesMissing) Fail(complaint);
    FAction.LogWarning(complaint);
    return TOutcome::Failed;
  }
  AddContent(file, *source, place);
  if (FRules.ReportFilesAdded) FAction.LogInfo(u"Added: ", file, u" to : ", Told(folder));
  return TOutcome::Added;
}

Ref<TFileStream> TImageContent::Open(const Text& file, const Text& place) {
  if (FFolders.contains(place) || FFiles.contains(place))
    throw Exception(u"There is something else of that name on the disc.");
  auto stream = Make<TFileStream>(file, FileMode::Read);
  FFiles[place] = file;
  return stream;
}

// An error here spoils the image.
void TImageContent::AddContent(const TExpanded& file, TFileStream& source, const Text& place) {
  const auto stopIfTerminated = [this](int64_t, int64_t) { StopIfTerminated(); };
  TryOrFail(ShownTexts(u"Error adding file : ", file, CrLf),
            [&] { FImage.AddFile(place, source, FRules.PreserveFileDateTime, stopIfTerminated); });
  const DiscImageLimits limits = FImage.GetLimits();
  if (Path::Name(place).size() > limits.NameLength)
    FAction.LogWarning(u"Windows will show a shorter name without its extension: ", file);
  if (source.GetSize() > limits.FileSize)
    FAction.LogWarning(u"Only readers of UDF will show the whole of a file of more than 4 GB: ", file);
}

void TImageContent::ForceImageFolders(TextView folder) {
  if (folder.empty() || FFolders.contains(Text(folder))) return;
  if (FFiles.contains(Text(folder))) throw Exception(u"A file of the disc has the name of a folder.");
  if (const size_t end = folder.rfind(u'/'); end != TextView::npos) ForceImageFolders(folder.substr(0, end));
  FImage.AddFolder(folder);
  FFolders.emplace(folder);
}

void TImageContent::TellMissing(const TExpanded& path, TextView complaint) {
  if (FRules.FailIfFilesMissing) Fail(complaint, path, u" does not exist", ButThereIs(path));
  FAction.LogWarning(u"Warning: ", path, u" does not exist", ButThereIsAmongFew(path));
}

// Where all files are asked for, none is missing: a folder without files may be wanted on the disc.
void TImageContent::TellNoMatch(const TExpanded& folder, const TExpanded& mask) {
  const bool isForAll = mask.empty() || mask.Value == u"*" || mask.Value == u"*.*";
  const Text complaint = ShownTexts(u"There are no files such as \"", mask, u"\" in ", folder);
  if (FRules.FailIfFilesMissing && !isForAll) Fail(complaint);
  FAction.LogWarning(complaint);
}

bool TImageContent::IsOldImage(const TExpanded& file) const {
  return !FOldImage.empty() && FileSystem::IsSameFile(file.Value, FOldImage);
}

void TImageContent::StopIfTerminated() const {
  if (FAction.IsTerminated()) Fail();
}

}  // namespace Orvane::Discs
