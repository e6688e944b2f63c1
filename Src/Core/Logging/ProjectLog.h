#pragma once

#include "Core/Logging/LogReceiver.h"

namespace Orvane {

enum class TProjectLogMode {
  DontLoad,
  Load,       // the file beside the project
  UseTemp,    // a new one, which goes when the project is closed
  UseConfig,  // the same file in the folder that the project's ".pmlcfg" names for this machine and user
};

// The log of an open project. Without a receiver there is none, whatever is asked.
class TProjectLog {
public:
  explicit TProjectLog(const Ref<IMessageChannel>& channel) : FChannel(channel) {}
  ~TProjectLog();
  TProjectLog(const TProjectLog&) = delete;

  // The folders that a ".pmlcfg" names may hold references.
  using TExpand = std::function<Text(const Text& text)>;
  void Open(const Text& projectFile, bool useConfig, const TExpand& expand);
  void OpenNewTemporary();
  void SaveAs(const Text& projectFile);  // goes on beside that one
  void Close();

  bool IsOpen() const { return FIsOpen; }
  bool IsTemporary() const { return !FTemporaryFile.empty(); }
  std::optional<TBuildHistoryItem> GetLatestBuild() const;

private:
  void OpenFile(const Text& fileName, TextView complaint);
  void DeleteTemporary();

  const Ref<IMessageChannel> FChannel;
  Ref<IPMLogReceiver> FReceiver;
  Text FTemporaryFile;
  bool FIsOpen = false;
};

}  // namespace Orvane
