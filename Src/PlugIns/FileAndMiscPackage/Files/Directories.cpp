#include "PlugIns/FileAndMiscPackage/Files/Directories.h"

#include "Core/Actions/Complaints.h"
#include "Core/Actions/FolderTree.h"
#include "Runtime/Path.h"

#include <cerrno>

namespace Orvane::Files {

void TFileOrDirectoryAction::Describe(ClassBuilder<TFileOrDirectoryAction>& c) {
  c.Base<TPMAction>();
  c.Published(u"FileOrDirectory", &TFileOrDirectoryAction::FFileOrDirectory);
  c.Published(u"Force", &TFileOrDirectoryAction::FForce).Default();
  c.Help(
      {u"Force=Use Force Directories to create a directory and all parent directories that do not already "
       u"exist."});
}

Text AdviceOnMissingFolder(const TExpanded& folder) {
  if (folder.empty() || FileSystem::DirectoryExists(folder.Value)) return {};
  const Text other = ButThereIs(folder);
  return other.empty() ? ShownTexts(u". Set Force to have the folder ", folder, u" made") : other;
}

// ---- Create Directory ----

void TCreateDirectoryAction::Describe(ClassBuilder<TCreateDirectoryAction>& c) {
  c.Base<TFileOrDirectoryAction>().Title(u"Create Directory", u"FileOrDirectory").Keywords(u"Folder");
  c.HelpPage(552, u"Plugins\\CreateDirectory.html");
  c.Required(u"Directory", u"The name of the directory to create has not been set",
             &TCreateDirectoryAction::FFileOrDirectory);
  c.Captions({u"[Create Directory]", u"FileOrDirectory=Directory", u"Force=Force Directories"});
  c.Help({u"FileOrDirectory=The name of the new directory to create.",
          u"Force=Force directories will create the directory and all parent directories that do not already "
          u"exist."});
}

bool TCreateDirectoryAction::Execute() {
  const TExpanded folder = Expand(u"Directory", FFileOrDirectory);
  if (Trim(folder.Value).empty()) {
    LogWarning(u"Directory is empty, so none is created: ", FFileOrDirectory);
    return true;
  }
  RefuseLineBreaks(u"Directory", FFileOrDirectory, folder);
  if (FileSystem::DirectoryExists(folder.Value)) {
    LogSuccess(u"Directory already exists: ", folder);
    return true;
  }
  const TExpanded parent = folder.Changed(Path::WithoutSeparator).Changed(Path::Folder);
  const Text advice = FForce ? Text() : AdviceOnMissingFolder(parent);
  try {
    if (!advice.empty()) throw EOSError(ENOENT);
    FileSystem::CreateDirectories(folder.Value);
  } catch (const EOSError& refusal) {
    LogError(u"Unable to create directory: ", folder);
    Fail(ReasonOf(refusal), advice);
  }
  LogSuccess(u"Created directory: ", folder);
  return true;
}

void CreateDirectoryPage(PageBuilder& p) {
  p.Section(u"Create directory");
  p.FolderEdit(u"FileOrDirectory", u"Select Directory").Caption = u"New directory name";
  p.Section(u"Options");
  p.Check(u"Force", u"Force directories");
  p.Note(
      u"Use force directories to create a directory and all parent directories that do not already exist.");
}

// ---- Delete Directory ----

void TDeleteDirectoryAction::Describe(ClassBuilder<TDeleteDirectoryAction>& c) {
  using T = TDeleteDirectoryAction;
  c.Base<TFileOrDirectoryAction>().Title(u"Delete Directory").Keywords(u"Folder");
  c.HelpPage(553, u"Plugins\\DeleteDirectory.html");
  c.Published(u"DeleteTree", &T::FDeleteTree).Default();
  c.Published(u"DeleteReadOnly", &T::FDeleteReadOnly).Default();
  c.Published(u"DeleteHidden", &T::FDeleteHidden).Default();
  c.Published(u"LogDeletedFiles", &T::FLogDeletedFiles).Default();
  c.Published(u"EnableDelay", &T::FEnableDelay).Default();
  c.Published(u"FailIfNoDirectory", &T::FFailIfNoDirectory).Default();
  c.Required(u"Directory", u"The directory to delete has not been set", &T::FFileOrDirectory);
  c.Hide({u"Force"});
  c.Captions({u"[Delete Directory]", u"FileOrDirectory=Directory", u"DeleteTree=Delete Tree",
              u"DeleteReadOnly=Delete read only directories", u"DeleteHidden=Delete hidden directories",
              u"LogDeletedFiles=Log Deleted Files"});
  c.Help({u"FileOrDirectory=The name of the directory to delete",
          u"DeleteTree=Set this if the directory is not empty and all files and subdirectories will also be "
          u"deleted",
          u"DeleteReadOnly=Delete Read Only Files, only has any affect when Delete Tree is True",
          u"DeleteHidden=Changes nothing: hidden files and folders are always deleted",
          u"LogDeletedFiles=Records the name of each file and subdirectory deleted",
          u"EnableDelay=Pauses before each folder"});
}

Text TDeleteDirectoryAction::GetFormattedDescription() const {
  return Concat({FDeleteTree ? u"Delete Tree [ " : u"Delete Directory [ ", FFileOrDirectory, u" ]"});
}

bool TDeleteDirectoryAction::Execute() {
  const TExpanded folder = Expand(u"Directory", FFileOrDirectory);
  if (!FileSystem::DirectoryExists(folder.Value)) {
    if (folder.empty()) LogWarning(u"Directory is empty, so none is deleted: ", FFileOrDirectory);
    WarnOfOtherLetters(*this, folder);
    LogSuccess(u"Delete directory not necessary because directory does not exist: ", folder);
    if (FFailIfNoDirectory) Fail(u"Failing because the directory does not exist");
    return true;
  }
  try {
    Delete(folder);
  } catch (const Exception& failure) {
    LogError(failure.Message());
    Fail(u"Failed to delete directory : ", folder);
  }
  LogSuccess(u"Directory deleted: ", folder);
  return true;
}

void TDeleteDirectoryAction::Delete(const TExpanded& folder) {
  Text name = Path::WithoutSeparator(folder.Value);
  if (const Text last = Path::Name(name); last == u"." || last == u"..") name = FileSystem::Canonical(name);
  const auto entry = FileSystem::Find(name);
  if (entry && entry->IsLink()) return FileSystem::DeleteFile(name);  // what it leads to isn't ours
  if (FDeleteHidden && entry && entry->Attributes.Contains(TFileAttribute::faHidden))
    FileSystem::SetAttributes(name, entry->Attributes - TFileAttributes{TFileAttribute::faHidden});
  if (FDeleteTree) DeleteContent(folder);
  if (FEnableDelay) Sleep(100);
  try {
    DeleteFolder(*this, name, 1500);
  } catch (const EOSError& refusal) {
    throw Exception(Concat({u"Error deleting directory : [", ReasonOf(refusal), u"] "}));
  }
}

void TDeleteDirectoryAction::DeleteContent(const TExpanded& folder) {
  auto pathOf = [&](const Text& below) {
    return folder.Changed([&](const Text& text) { return Path::Join(text, below); });
  };
  TDeletionStep latestStep{};
  Text latest = folder.Shown();  // what an error is about
  const auto tell = [&](TDeletionStep step, const Text& below) {
    latestStep = step;
    latest = pathOf(below).Shown();
    if (FLogDeletedFiles) LogStep(step, latest);
    if (FEnableDelay && step == TDeletionStep::RemovesFolder) Sleep(100);
  };
  const TReadOnlyFiles readOnlyFiles = FDeleteReadOnly ? TReadOnlyFiles::Yield : TReadOnlyFiles::Resist;
  try {
    EmptyFolder(*this, folder.Value, {.ReadOnlyFiles = readOnlyFiles, .Tell = tell});
  } catch (const EOSError& refusal) {
    const bool isFile = latestStep == TDeletionStep::DeletesFile;
    throw Exception(Concat({isFile ? u"Error deleting file : [" : u"Error deleting directory : [", latest,
                            u"] ", CrLf, ReasonOf(refusal)}));
  }
}

void TDeleteDirectoryAction::LogStep(TDeletionStep step, const Text& path) {
  if (step == TDeletionStep::DeletesFile) LogInfo(u"Deleting ", path, u"...");
  if (step == TDeletionStep::EntersFolder) LogInfo(u"Recursing directory ", Path::Join(path, u"*.*"), u"...");
  if (step == TDeletionStep::RemovesFolder) LogInfo(u"Removing directory ", path);
}

void DeleteDirectoryPage(PageBuilder& p) {
  p.Section(u"Delete directory");
  p.FolderEdit(u"FileOrDirectory", u"Select Directory").Hint = u"Directory";
  p.Section(u"Options");
  p.Check(u"DeleteTree", u"Delete all files in all subdirectories (\"Delete tree\")");
  p.Check(u"DeleteReadOnly", u"Delete read only directories");
  p.Check(u"DeleteHidden", u"Delete hidden directories");
  p.Check(u"LogDeletedFiles", u"Log each file and directory deleted");
  p.Check(u"FailIfNoDirectory", u"Fail if directory does not exist");
}

// ---- Move Directory ----

void TPMMoveDirectoryAction::Describe(ClassBuilder<TPMMoveDirectoryAction>& c) {
  using T = TPMMoveDirectoryAction;
  c.Base<TPMAction>()
      .Title(u"Move Directory")
      .Keywords(u"Folder")
      .HelpPage(3110, u"Plugins\\MoveDirectory.html");
  c.Published(u"Directory", &T::FDirectory);
  c.Published(u"DestinationDirectory", &T::FDestinationDirectory);
  c.Required(u"Source directory", u"A source directory has not been specified", &T::FDirectory);
  c.Required(u"Destination directory", u"A destination directory has not been specified",
             &T::FDestinationDirectory);
  c.Captions(
      {u"[Move Directory]", u"Directory=Source Directory", u"DestinationDirectory=Destination Directory"});
  c.Help(
      {u"Directory=Source directory to move", u"DestinationDirectory=New complete path for the directory"});
}

Text TPMMoveDirectoryAction::GetFormattedDescription() const {
  return Concat({GetActionName(), u" [", FDirectory, u" -> ", FDestinationDirectory, u"]"});
}

bool TPMMoveDirectoryAction::Execute() {
  const TExpanded source = ExpandRequired(u"Directory", FDirectory);
  const TExpanded target = ExpandRequired(u"DestinationDirectory", FDestinationDirectory);
  RefuseLineBreaks(u"DestinationDirectory", FDestinationDirectory, target);
  try {
    FileSystem::Rename(source.Value, target.Value, TExistingFile::Resists);
  } catch (const Exception& refusal) {
    LogError(u"Error moving Directory : ", source, u" to : ", target);
    Fail(u"Error : ", ReasonOf(refusal), ButThereIs(source));
  }
  LogSuccess(u"Directory : ", source, u" moved to : ", target);
  return true;
}

void MoveDirectoryPage(PageBuilder& p) {
  p.Name(u"Move Directory");
  p.Section(u"Source");
  p.FolderEdit(u"Directory", u"Select Directory").Hint = u"Directory";
  p.Section(u"Destination");
  p.FolderEdit(u"DestinationDirectory", u"Select Directory").Hint = u"Directory";
}

// ---- Rename File or Directory ----

void TRenameDirAction::Describe(ClassBuilder<TRenameDirAction>& c) {
  using T = TRenameDirAction;
  c.Base<TPMAction>().Title(u"Rename File or Directory").HelpPage(2460, u"Plugins\\RenameDirectory.html");
  c.Published(u"SourceDirectory", &T::FSourceDirectory);
  c.Published(u"NewDirName", &T::FNewDirName);
  c.Published(u"SourceFile", &T::FSourceFile);
  c.Published(u"RenameDir", &T::FRenameDir).Default();
  c.Published(u"OverWriteExisting", &T::FOverWriteExisting).Default();
  c.Required(u"Directory", u"The existing directory has not been set",
             [](const T& t) { return !t.FRenameDir || !t.FSourceDirectory.empty(); });
  c.Required(u"File", u"The existing file name has not been set",
             [](const T& t) { return t.FRenameDir || !t.FSourceFile.empty(); });
  c.Required(u"New name", u"The new name of the directory or file has not been set", &T::FNewDirName);
  c.Captions({u"[Rename File or Directory]", u"SourceDirectory=Source Directory", u"NewDirName=New Name",
              u"SourceFile=Source File", u"RenameDir=Rename Directory"});
  c.Help({u"SourceDirectory=The name of the source directory if renaming a directory",
          u"NewDirName=The new name of the file or directory",
          u"SourceFile=The name of the file if renaming a file",
          u"RenameDir=Choose to rename a file or a directory"});
}

Text TRenameDirAction::GetFormattedDescription() const {
  return Concat({u"Rename [ ", FRenameDir ? FSourceDirectory : FSourceFile, u" ] to [ ", FNewDirName, u" ]"});
}

bool TRenameDirAction::Execute() {
  const TExpanded source = ExpandSource();
  const TExpanded newName = ExpandRequired(u"New Name", FNewDirName);
  RefuseLineBreaks(u"New Name", FNewDirName, newName);
  const Text target = GetTarget(source.Value, newName.Value);
  const TextView what = FRenameDir ? u"Directory \"" : u"File \"";
  try {
    const bool replaces = !FRenameDir && FOverWriteExisting;
    FileSystem::Rename(source.Value, target, replaces ? TExistingFile::IsReplaced : TExistingFile::Resists);
  } catch (const Exception& refusal) {
    LogError(u"Unable to rename ", what, source, u"\" to \"", newName, u"\"");
    Fail(ReasonOf(refusal));
  }
  LogSuccess(what, source, u"\" renamed to \"", newName, u"\"");
  return true;
}

TExpanded TRenameDirAction::ExpandSource() const {
  const TExpanded source = FRenameDir ? ExpandRequired(u"Directory Name", FSourceDirectory)
                                      : ExpandRequired(u"File Name", FSourceFile);
  if (FRenameDir ? !FileSystem::DirectoryExists(source.Value) : !FileSystem::FileExists(source.Value))
    Fail(FRenameDir ? u"Directory \"" : u"File \"", source, u"\" doesn't exist", ButThereIs(source));
  return source;
}

// The new name may move a file to another folder, but not a folder.
Text TRenameDirAction::GetTarget(const Text& source, const Text& newName) {
  if (FRenameDir && newName.find_first_of(u"/\\:") != Text::npos) {
    LogError(u"Error: New name contains illegal characters");
    Fail(u"Make sure new name does not contain path or drive information");
  }
  if (!Path::Folder(newName).empty()) return newName;
  return Path::Join(Path::Folder(Path::WithoutSeparator(source)), newName);
}

void RenameDirectoryPage(PageBuilder& p) {
  p.Name(u"Rename File or Directory");
  p.Section(u"Source");
  p.Radio(u"RenameDir", u"True", u"Rename directory");
  p.FolderEdit(u"SourceDirectory", u"Select the folder to rename").Hint = u"Directory";
  TControl& renamesFile = p.Radio(u"Rename file");
  p.FileEdit(u"SourceFile", u"Select File").Hint = u"Directory";
  p.EnabledWhile(p.Check(u"OverWriteExisting", u"Overwrite Existing File"), renamesFile);
  p.Section(u"New name");
  p.Edit(u"NewDirName");
  p.WriteOrder(u"NewDirName SourceDirectory SourceFile RenameDir OverWriteExisting");
}

}  // namespace Orvane::Files
