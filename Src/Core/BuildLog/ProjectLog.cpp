/*
 * Ties a log file to an open project. Open and OpenNewTemporary only choose the file; OpenFile
 * then closes the log before it, opens the archive and creates the receiver that writes messages
 * into it. The receiver exists just while a log is open, and so IsOpen asks for it. Whoever
 * closes, saves or reads the log first waits until the receiver has written what it was given.
 */
#include "Core/BuildLog/ProjectLog.h"

#include "Core/BuildLog/LogArchive.h"
#include "Core/BuildLog/LogFileLock.h"
#include "Core/BuildLog/LogReceiver.h"
#include "Core/Messaging/MessageChannel.h"
#include "Core/Options/LogOptions.h"
#include "Core/Utils/Files/PathUtils.h"
#include "Core/Utils/Machine/WindowsUtils.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Guid.h"
#include "Runtime/IniDocument.h"
#include "Runtime/Path.h"

namespace Orvane {
namespace {

// Older versions named log files in other ways: an existing file is used on.
Text LogFileBeside(const Text& projectFile) {
  // The first of these names that exists wins, the unchanged one before all others. If none does,
  // the present way of naming is used for the new file.
  const Text exact = Path::ChangeExtension(projectFile, cLogExtension);
  const Text name = SanitiseLogFileName(exact), old = SanitiseLogFileNameOld(exact);
  for (const Text& file : {exact, old, name, WithoutForeignLetters(old), WithoutForeignLetters(name)})
    if (FileSystem::FileExists(file)) return file;
  return name;
}

constexpr TextView TemporaryName = u"PMTempLog-";

// Killed processes leave their temporary logs behind. Nobody has locked these.
void DeleteAbandonedLogs(const Text& folder) {
  for (auto& entry : FileSystem::List(folder, Concat({TemporaryName, u"*", cLogExtension}))) {
    const Text log = Path::Join(folder, entry.Name);
    try {
      // Raises if another process holds the log, and then nothing of it is deleted.
      const TLogFileLock lock(log);
      // The log itself goes last. If a side file of SQLite can't be deleted, the log stays and the
      // next run finds it by its name again.
      for (TextView side : {u"-wal", u"-shm", u""})
        if (const Text file = Concat({log, side}); FileSystem::FileExists(file)) FileSystem::DeleteFile(file);
    } catch (const Exception&) {
      // It is in use, or belongs to somebody else.
    }
  }
}

}  // namespace

// Empty when no folder of the ".pmlcfg" will do.
Text TProjectLog::FolderFromConfig(const Text& projectFile, const TExpand& expand) const {
  const Text configFile = Path::ChangeExtension(projectFile, u".pmlcfg");
  const auto config = IniDocument::Load(configFile);
  // Machines are sections and users are keys. The order goes from the narrowest to the widest:
  // machine and user, machine and default, default and user, default and default.
  for (const Text& machine : {TWindowsUtils::MachineName(), Text(u"default")})
    for (const Text& user : {TWindowsUtils::WindowsUserID(), Text(u"default")}) {
      const Text value = config.ReadString(machine, user);
      try {
        const Text folder = expand(value);
        if (folder.empty()) continue;
        const Text path = Path::Absolute(folder, Path::Folder(projectFile));
        // A folder that can't be created counts as unusable, and the search goes on with the next
        // entry.
        FileSystem::CreateDirectories(path);
        return path;
      } catch (const Exception& error) {
        FChannel->HandleError(
            Concat({configFile, u": the folder \"", value, u"\" is passed over: ", error.Message()}));
      }
    }
  TStrings sections;
  config.ReadSections(sections);
  if (sections.IsEmpty() && FileSystem::FileExists(configFile))
    FChannel->HandleError(configFile + u" needs a section above its first line, such as [default]");
  return {};
}

TProjectLog::TProjectLog(const Ref<IMessageChannel>& channel)
    : FChannel(channel),
      FArchive(Make<TPMLogArchive>()) {}

TProjectLog::~TProjectLog() {
  try {
    Close();
  } catch (const std::exception&) {
    // A temporary file may be left.
  }
}

void TProjectLog::Open(const Text& projectFile, bool useConfig, const TExpand& expand,
                       const TDBProgressCallback& onProgress) {
  Text file = LogFileBeside(projectFile);
  // The configuration changes only the folder; the file keeps the name it would have beside the
  // project.
  if (const Text folder = useConfig ? FolderFromConfig(projectFile, expand) : Text(); !folder.empty())
    file = Path::Join(folder, Path::Name(file));
  if (FileSystem::FileExists(file) && FileSystem::GetAttributes(file).Contains(TFileAttribute::faReadOnly))
    throw EPMLogErrorException(u"Log file is read only: " + file);
  OpenFile(file, u"Unable to read log file: ", onProgress, FileSystem::SaveFor::Everyone);
}

void TProjectLog::OpenNewTemporary() {
  const Text folder = TPathUtils::GetTemporaryPath();
  DeleteAbandonedLogs(folder);
  // Takes the 36 characters after the first one, which leaves the braces of the GUID out of the
  // file name.
  const Text file = Path::Join(folder, Concat({TemporaryName, NewGUIDString().substr(1, 36), cLogExtension}));
  OpenFile(file, u"Unable to create temporary log file: ", {}, FileSystem::SaveFor::Owner);
  // Set only now, because OpenFile calls Close, which deletes the file named here.
  FTemporaryFile = file;
}

void TProjectLog::OpenFile(const Text& fileName, TextView complaint, const TDBProgressCallback& onProgress,
                           FileSystem::SaveFor who) {
  Close();
  if (const auto options = LogOptions()) FArchive->SetMaxEntries(options->LogHistoryCount);
  try {
    FArchive->Open(fileName, onProgress, who);
  } catch (const Exception& error) {
    throw EPMLogErrorException(Concat({complaint, error.Message()}));
  }
  // Created only after the archive has opened, so that IsOpen stays false when that raises.
  FReceiver = Make<TPMLogReceiver>(FChannel, FArchive);
  FReceiver->SetDisableSaveLogtoArchive(FIsDisabled);
}

void TProjectLog::SaveAs(const Text& projectFile) {
  GetArchive()->SaveAs(SanitiseLogFileName(Path::ChangeExtension(projectFile, cLogExtension)), true);
  // Comes after the copy is made: if SaveAs raises, the temporary log is still there.
  DeleteTemporary();
}

void TProjectLog::Close() {
  // The order matters: the receiver must finish and go before its archive is closed, and the
  // temporary file can be deleted only once the archive has let go of it.
  if (FReceiver) FReceiver->WaitForExportReady();
  FReceiver = nullptr;
  try {
    FArchive->Close();
  } catch (const Exception& error) {
    FChannel->HandleError(error.Message());
  }
  DeleteTemporary();
}

void TProjectLog::DeleteTemporary() {
  // The name is cleared first, so that a failed deletion isn't tried twice and IsTemporary is
  // false in any case.
  const Text file = std::exchange(FTemporaryFile, {});
  if (file.empty()) return;
  try {
    FileSystem::DeleteFile(file);
  } catch (const EOSError&) {
    // A file that is still there is deleted by the next run.
  }
}

const Ref<TPMLogArchive>& TProjectLog::GetArchive() const {
  // Covers messages sent up to this call, not those that come while the caller uses the archive.
  if (FReceiver) FReceiver->WaitForExportReady();
  return FArchive;
}

void TProjectLog::SetDisableSaveLogtoArchive(bool value) {
  // Remembered as well, because OpenFile hands it to each new receiver.
  FIsDisabled = value;
  if (FReceiver) FReceiver->SetDisableSaveLogtoArchive(value);
}

}  // namespace Orvane
