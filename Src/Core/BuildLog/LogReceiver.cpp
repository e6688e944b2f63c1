#include "Core/BuildLog/LogReceiver.h"

#include "Core/BuildLog/LogArchive.h"
#include "Core/Messaging/MessageChannel.h"
#include "Runtime/Guid.h"
#include "Runtime/Threads.h"

namespace Orvane {

TPMLogReceiver::TPMLogReceiver(const Ref<IMessageChannel>& channel, const Ref<TPMLogArchive>& archive)
    : FChannel(channel),
      FArchive(archive),
      FDispatcher(TMessageDispatcherFactory::CreateDispatcher()) {}

void TPMLogReceiver::AfterConstruction() {
  FDispatcher->SetTarget(this);
  FDispatcher->SetChannel(FChannel);
}

TPMLogReceiver::~TPMLogReceiver() { FDispatcher->SetChannel(nullptr); }

template <class Record> void TPMLogReceiver::Log(const Record& message) {
  if (FIsWriting) FArchive->Write(message);
}

const TMessageHandlers& TPMLogReceiver::GetHandlers() const {
  using T = TPMLogReceiver;
  static const auto handlers = THandlersOf<T>()
                                   .On(&T::HandleBuildStart)
                                   .On(&T::HandleBuildEnd)
                                   .On(&T::HandleExport)
                                   .On(&T::Log<TCoreBuildSetLogTitleMessage>)
                                   .On(&T::Log<TCoreActionListStartMessage>)
                                   .On(&T::Log<TCoreTargetStatusMessage>)
                                   .On(&T::Log<TCoreActionListEndMessage>)
                                   .On(&T::Log<TCoreActionStartMessage>)
                                   .On(&T::Log<TCoreActionSetLogTitleMessage>)
                                   .On(&T::Log<TCoreActionStatusMessage>)
                                   .On(&T::Log<TCoreActionStartMessageGroupMessage>)
                                   .On(&T::Log<TCoreActionEndMessageGroupMessage>)
                                   .On(&T::Log<TCoreActionChildrenDoneMessage>)
                                   .On(&T::Log<TCoreActionEndMessage>);
  return handlers;
}

void TPMLogReceiver::HandleSilence() { FArchive->Commit(); }

void TPMLogReceiver::HandleBuildStart(const TCoreBuildStartMessage& message) {
  FIsFinished = false;
  FIsWriting = !FIsDisabled;
  Log(message);
}

void TPMLogReceiver::HandleBuildEnd(const TCoreBuildEndMessage& message) {
  FIsFinished = true;
  Log(message);
}

void TPMLogReceiver::HandleExport(const TCoreBuildExportLogMessage& message) {
  std::lock_guard lock(FLock);
  if (const auto waiting = FWaiting.find(message.CallingActionID); waiting != FWaiting.end())
    waiting->second->Set();
}

// Messages are handled in their order. The mark goes past the channel, which may be disabled.
void TPMLogReceiver::WaitForExportReady() {
  const Text mark = NewGUIDString();
  Event isHandled(Event::Reset::Manual);
  {
    std::lock_guard lock(FLock);
    FWaiting.emplace(mark, &isHandled);
  }
  FDispatcher->PostMessage(TMessagePtr(TCoreBuildExportLogMessage{mark}));
  isHandled.Wait();
  std::lock_guard lock(FLock);
  FWaiting.erase(mark);
}

}  // namespace Orvane
