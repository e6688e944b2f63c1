#pragma once

#include "Core/Logging/RunMessages.h"
#include "Core/Messaging/MessageDispatcher.h"

#include <atomic>
#include <map>
#include <mutex>

namespace Orvane {

class Event;
class TPMLogArchive;

// Writes the messages of builds on a channel into a log, on a thread of its own. Errors are reported to the
// channel.
class TPMLogReceiver : public TObject, public IMessageTarget {
public:
  TPMLogReceiver(const Ref<IMessageChannel>& channel, const Ref<TPMLogArchive>& archive);
  void AfterConstruction() override;
  ~TPMLogReceiver() override;

  // Builds that start from now on leave no log.
  void SetDisableSaveLogtoArchive(bool value) { FIsDisabled = value; }
  bool GetDisableSaveLogtoArchive() const { return FIsDisabled; }

  bool GetFinished() const { return FIsFinished; }  // no build is under way
  // Returns when all that was posted before is in the log.
  void WaitForExportReady();

  const TMessageHandlers& GetHandlers() const override;
  void HandleSilence() override;

private:
  template <class Record> void Log(const Record& message);
  void HandleBuildStart(const TCoreBuildStartMessage& message);
  void HandleBuildEnd(const TCoreBuildEndMessage& message);
  void HandleExport(const TCoreBuildExportLogMessage& message);

  const Ref<IMessageChannel> FChannel;
  const Ref<TPMLogArchive> FArchive;
  const Ref<TMessageDispatcher> FDispatcher;
  std::atomic<bool> FIsDisabled = false, FIsFinished = true;
  bool FIsWriting = false;  // decided as a build starts

  std::mutex FLock;                              // guards those who wait
  std::map<Text, Event*, std::less<>> FWaiting;  // by what their message is marked with
};

}  // namespace Orvane
