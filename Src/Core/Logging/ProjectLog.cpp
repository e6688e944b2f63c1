/*
 * Chooses the file for a project's log, opens it through a receiver and removes temporary logs
 * once they are closed or saved elsewhere. Both ways to open end in OpenFile, which closes the
 * previous log first. The receiver is made at the first opening and then reused.
 */
#include "Core/Logging/ProjectLog.h"

#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/IniDocument.h"
#include "Runtime/Path.h"

namespace Orvane {

std::function<Ref<IPMLogReceiver>(const Ref<IMessageChannel>& channel)> NewLogReceiver;

namespace {

constexpr TextView cLogExtension = u".pml8";

// Beside the project, under its name, in which only these characters and letters and digits stay.
Text LogFileBeside(TextView projectFile, TextView allowed) {
  Text name = Path::ChangeExtension(Path::Name(projectFile), {});
  // With " -_" allowed, "My App (2)" becomes "My App _2_"; with "_" alone it becomes "My_App__2_".
  // Letters outside ASCII are replaced too.
  for (char16_t& c : name) {
    const bool isLetter = LowerAscii(c) >= u'a' && LowerAscii(c) <= u'z';
    if (!isLetter && !IsDigit(c) && allowed.find(c) == TextView::npos) c = u'_';
  }
  return Concat({Path::Folder(projectFile), name, cLogExtension});
}
Text LogFileBeside(TextView projectFile) { return LogFileBeside(projectFile, u" -_"); }

bool HasFolder(const Text& folder) {
  try {
    FileSystem::CreateDirectories(folder);
    return true;
  } catch (const EOSError&) {
    return false;
  }
}

// Empty when no folder of the file will do.
Text FolderFromConfig(const Text& projectFile, const TProjectLog::TExpand& expand) {
  const auto config = IniDocument::Load(Path::ChangeExtension(projectFile, u".pmlcfg"));
  // The order is this machine with this user, this machine with the default user, the default
  // machine with this user, then both defaults. The first folder that exists or can be made wins;
  // relative ones start at the project's folder.
  for (const Text& machine : {TWindowsUtils::MachineName(), Text(u"default")})
    for (const Text& user : {TWindowsUtils::WindowsUserID(), Text(u"default")}) {
      const Text folder = expand(config.ReadString(machine, user));
      if (folder.empty()) continue;
      const Text path = Path::Absolute(folder, Path::Folder(projectFile));
      if (HasFolder(path)) return path;
    }
  return {};
}

void DeleteLogFile(const Text& fileName) {
  for (const Text& file : {fileName, Path::ChangeExtension(fileName, u".pm8lck")})
    if (FileSystem::FileExists(file)) FileSystem::DeleteFile(file);
}

}  // namespace

TProjectLog::~TProjectLog() {
  try {
    Close();
  } catch (const std::exception&) {
    // A temporary file may be left.
  }
}

void TProjectLog::Open(const Text& projectFile, bool useConfig, const TExpand& expand) {
  if (!NewLogReceiver) return;
  Text file = LogFileBeside(projectFile, u"_");  // as older versions have named it
  if (!FileSystem::FileExists(file)) file = LogFileBeside(projectFile);
  // Only the folder changes; the name found above is kept.
  if (const Text folder = useConfig ? FolderFromConfig(projectFile, expand) : Text(); !folder.empty())
    file = Path::Join(folder, Path::Name(file));
  // Checked before OpenFile, so that the log open until now stays open when this one is refused.
  if (FileSystem::FileExists(file) &&
      FileSystem::GetAttributes(file).Contains(TFileAttribute::faReadOnly))
    throw Exception(u"Log file is read only: " + file);
  OpenFile(file, u"Unable to read log file: ");
}

void TProjectLog::OpenNewTemporary() {
  if (!NewLogReceiver) return;
  const Text name = Concat({u"PMTempLog-", NewGUIDString().substr(1, 36), cLogExtension});
  const Text file = Path::Join(TPathUtils::GetTemporaryPath(), name);
  OpenFile(file, u"Unable to create temporary log file: ");
  // Set only after the opening, because OpenFile calls Close, which deletes the file named here.
  FTemporaryFile = file;
}

void TProjectLog::OpenFile(const Text& fileName, TextView complaint) {
  Close();
  if (!FReceiver) FReceiver = NewLogReceiver(FChannel);
  try {
    FReceiver->Open(fileName);
  } catch (const Exception& error) {
    throw Exception(Concat({complaint, error.Message()}));
  }
  // Reached only on success; after a failure the log counts as closed.
  FIsOpen = true;
}

// Needs a log that has been opened before, as the receiver is used unchecked. The temporary file
// goes only after the receiver has moved on to the new one.
void TProjectLog::SaveAs(const Text& projectFile) {
  FReceiver->SaveAs(LogFileBeside(projectFile));
  DeleteTemporary();
}

void TProjectLog::Close() {
  if (!FIsOpen) return;
  // Cleared first, so that a second Close, such as the destructor's, does nothing even if the
  // receiver raises an error.
  FIsOpen = false;
  FReceiver->Close();
  DeleteTemporary();
}

void TProjectLog::DeleteTemporary() {
  // The field is emptied before the deletion, so the log no longer counts as temporary even if
  // that fails.
  if (const Text file = std::exchange(FTemporaryFile, {}); !file.empty()) DeleteLogFile(file);
}

std::optional<TBuildHistoryItem> TProjectLog::GetLatestBuild() const {
  return FIsOpen ? FReceiver->GetLatestBuildHistoryItem() : std::nullopt;
}

}  // namespace Orvane
