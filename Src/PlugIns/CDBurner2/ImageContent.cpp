#include "PlugIns/CDBurner2/ImageContent.h"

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

// What the path has more than the folder; without it, all but the drive.
Text FolderBelow(const Text& base, const Text& file) {
  const Text folder = Path::Folder(file);
  const bool isBelow = !base.empty() && Path::IsWithin(folder, base, Path::IgnoresCase(base));
  return folder.substr(isBelow ? Path::WithoutSeparator(base).size() : Path::Drive(folder).size());
}

}  // namespace

void TImageContent::AddFileSet(const std::vector<Text>& files, const Text& folder) {
  for (const Text& path : files) {
    const TExpanded file(path);
    if (!FileSystem::FileExists(path)) TellMissing(file, u"Error : ");
    else if (!AddImageFile(file, TExpanded(FolderBelow(folder, path)))) Fail();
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

// All go into one folder.
void TImageContent::AddMatches(const TFileSelection& selection) {
  const TExpanded folder = FAction.Expand(u"Path", selection.Path);
  const TExpanded pattern = FAction.Expand(u"Regular Expression", selection.GetRegExprPattern());
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination);
  if (!FileSystem::DirectoryExists(folder.Value)) return TellMissing(folder);
  TStrings files;
  TFileSelection::ProcessFolder(
      files, folder.Value, {pattern.Value, selection.Recurse, selection.IsRegExpr, FRules.IncludeHiddenFiles});
  const size_t start = Path::WithSeparator(folder.Value).size();
  for (auto& file : files)
    AddOrWarn(folder.Changed([&](const Text& shown) { return Path::Join(shown, file.String.substr(start)); }),
              destination);
}

void TImageContent::AddFolder(const TFileSelection& selection) {
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination);
  const TExpanded mask = FAction.Expand(u"RegExpr", selection.GetRegExprPattern());
  const TExpanded folder = FAction.Expand(u"Path", selection.Path).Changed(Path::WithSeparator);
  if (!FileSystem::DirectoryExists(folder.Value)) return TellMissing(folder);
  const auto placeOf = [&](TextView below) { return Path::Join(PlaceOf(destination.Value), below); };
  TExpanded files = folder;
  files.Append(mask);
  const TFileSpec spec(files);
  const TWalkOptions options{.Recurses = selection.Recurse,
                             .EntersHidden = FRules.IncludeHiddenFiles,
                             .MayEnter = [&](const Text& subfolder) {
                               ForceImageFolders(placeOf(subfolder.substr(folder.Value.size())));
                               return true;
                             }};
  ForceImageFolders(placeOf({}));
  ForEachMatch(FAction, spec, options, [&](const Text& below, const TFileEntry& entry) {
    const bool isHidden = entry.Attributes.Contains(TFileAttribute::faHidden);
    if (!entry.IsDirectory() && (FRules.IncludeHiddenFiles || !isHidden))
      AddOrWarn(spec.PathOf(below), TExpanded(placeOf(Path::Folder(below))));
  });
  if (FRules.ReportFilesAdded) FAction.LogInfo(u"Added FileSpec : ", files);
}

void TImageContent::AddSelectedFile(const TFileSelection& selection) {
  const TExpanded destination = FAction.Expand(u"Destination", selection.Destination);
  const TExpanded file = FAction.Expand(u"Path", selection.Path);
  if (IsOldImage(file)) Fail(u"The image would take the place of a file that it shall hold: ", file);
  if (FileSystem::FileExists(file.Value)) AddOrWarn(file, destination);
  else TellMissing(file);
}

void TImageContent::AddOrWarn(const TExpanded& file, const TExpanded& destination) {
  if (!AddImageFile(file, destination)) FAction.LogWarning(u"Failed to add File: ", file, u" to : ", destination);
}

// False when there is a reason not to take it. What goes wrong later spoils the image.
bool TImageContent::AddImageFile(const TExpanded& file, const TExpanded& destination) {
  StopIfTerminated();
  if (IsOldImage(file)) return FAction.LogInfo(u"The old image isn't put into the new one: ", file), true;
  const Text folder = PlaceOf(destination.Value), place = Path::Join(folder, Path::Name(file.Value));
  if (const auto known = FFiles.find(place); known != FFiles.end() && known->second == file.Value) return true;
  Ref<TFileStream> source;
  try {
    ForceImageFolders(folder);
    source = Open(file.Value, place);
  } catch (const Exception& error) {
    FAction.LogInfo(u"Error adding file : ", file, u" to : ", destination, CrLf, ReasonOf(error));
    return false;
  }
  FImage.AddFile(place, *source, FRules.PreserveFileDateTime, [this](int64_t, int64_t) { StopIfTerminated(); });
  constexpr size_t longestJolietName = 64;
  if (FRules.HasJoliet && Path::Name(place).size() > longestJolietName)
    FAction.LogWarning(u"Windows will show a shorter name without its extension: ", file);
  if (FRules.ReportFilesAdded) FAction.LogInfo(u"Added: ", file, u" to : ", destination);
  return true;
}

Ref<TFileStream> TImageContent::Open(const Text& file, const Text& place) {
  if (FFolders.contains(place) || FFiles.contains(place))
    throw Exception(u"There is something else of that name on the disc.");
  struct stat info;  // to open a pipe is to wait for somebody who writes to it
  if (stat(ToNativePath(file).c_str(), &info) == 0 && !S_ISREG(info.st_mode))
    throw Exception(u"That isn't a file that a disc can hold.");
  auto stream = Make<TFileStream>(file, FileMode::Read);
  FFiles[place] = file;
  return stream;
}

void TImageContent::ForceImageFolders(TextView folder) {
  if (folder.empty() || FFolders.contains(Text(folder))) return;
  if (FFiles.contains(Text(folder))) throw Exception(u"A file of the disc has the name of a folder.");
  if (const size_t end = folder.rfind(u'/'); end != TextView::npos) ForceImageFolders(folder.substr(0, end));
  FImage.AddFolder(folder);
  FFolders.emplace(folder);
}

void TImageContent::TellMissing(const TExpanded& path, TextView complaint) {
  if (FRules.FailIfFilesMissing) Fail(complaint, path, u" does not exist");
  FAction.LogWarning(u"Warning: ", path, u" does not exist");
}

bool TImageContent::IsOldImage(const TExpanded& file) const {
  return !FOldImage.empty() && FileSystem::IsSameFile(file.Value, FOldImage);
}

void TImageContent::StopIfTerminated() const {
  if (FAction.IsTerminated()) Fail();
}

}  // namespace Orvane::Discs
