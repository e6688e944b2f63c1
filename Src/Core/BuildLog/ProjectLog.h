#pragma once

#include "Core/BuildLog/LogSchema.h"
#include "Core/Messaging/Forward.h"
#include "Runtime/Exceptions.h"
#include "Runtime/FileSystem.h"
#include "Runtime/Object.h"

#include <functional>

namespace Orvane {

class TPMLogArchive;
class TPMLogReceiver;

class EPMLogErrorException : public Exception { using Exception::Exception; };

enum class TProjectLogMode {
  DontLoad,
  Load,       // the file beside the project
  UseTemp,    // a new one, which goes when the project is closed
  UseConfig,  // the same file in the folder that the project's ".pmlcfg" names for this machine and user
};

// The log of an open project: its file, and who writes what runs tell on a channel into it.
class TProjectLog {
public:
  explicit TProjectLog(const Ref<IMessageChannel>& channel);
  ~TProjectLog();
  TProjectLog(const TProjectLog&) = delete;

  // The folders that a ".pmlcfg" names may hold references.
  using TExpand = std::function<Text(const Text& text)>;
  // What can't be opened raises EPMLogErrorException; then there is no log. Folders that can't be had are passed
  // over, and the channel is told of those whose references lead nowhere.
  void Open(const Text& projectFile, bool useConfig, const TExpand& expand,
            const TDBProgressCallback& onProgress = {});
  void OpenNewTemporary();
  void SaveAs(const Text& projectFile);  // goes on beside that one
  void Close();                          // once all that was told is written

  bool IsOpen() const { return FReceiver != nullptr; }
  bool IsTemporary() const { return !FTemporaryFile.empty(); }
  // The log with all messages sent by now. It is empty while the log isn't open.
  const Ref<TPMLogArchive>& GetArchive() const;

  bool GetDisableSaveLogtoArchive() const { return FIsDisabled; }
  void SetDisableSaveLogtoArchive(bool value);  // for builds that start from now on

private:
  Text FolderFromConfig(const Text& projectFile, const TExpand& expand) const;
  void OpenFile(const Text& fileName, TextView complaint, const TDBProgressCallback& onProgress,
                FileSystem::SaveFor who);
  void DeleteTemporary();

  const Ref<IMessageChannel> FChannel;
  const Ref<TPMLogArchive> FArchive;
  Ref<TPMLogReceiver> FReceiver;  // while the file is open
  Text FTemporaryFile;
  bool FIsDisabled = false;
};

}  // namespace Orvane
