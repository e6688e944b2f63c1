#pragma once

#include "Core/Messaging/Forward.h"
#include "Core/Messaging/MessageTarget.h"
#include "Runtime/Object.h"

#include <memory>

namespace Orvane {

// Queues the messages of a channel and hands them to a target, one by one and in the order of their posting:
// on a thread of its own, or on the main thread whenever that pumps its queue.
//
// The owner sets the target, then the channel. To end it, it sets the channel to null and drops the
// dispatcher; with that end, which a post under way may put off a moment, the running handler has ended too,
// and what was still queued is gone.
class TMessageDispatcher : public TObject {
public:
  enum class RunsOn { OwnThread, MainThread };
  explicit TMessageDispatcher(RunsOn runsOn);
  ~TMessageDispatcher() override;

  Ref<IMessageChannel> GetChannel() const;
  void SetChannel(const Ref<IMessageChannel>& channel);  // subscribes to it

  // Without a target, or when that is gone, messages are dropped.
  Ref<IMessageTarget> GetTarget() const;
  void SetTarget(WeakRef<IMessageTarget> target);

  // A disabled dispatcher takes no new messages. Those that it has are still delivered; on the main thread
  // they wait until it is enabled again.
  bool GetEnabled() const;
  void SetEnabled(bool enabled);

  bool Takes(uint32_t messageID) const;  // whether its target has a handler for such messages
  void PostMessage(const TMessagePtr& message);  // drops what it doesn't take
  // For a dispatcher on the main thread: delivers at once what was posted until now, before the thread pumps.
  void DeliverAll();

private:
  struct Inbox;
  // Shared with the thread that empties it: a handler may drop the last reference to its own dispatcher.
  const std::shared_ptr<Inbox> FInbox;
};

namespace TMessageDispatcherFactory {
Ref<TMessageDispatcher> CreateDispatcher();    // with a thread of its own
Ref<TMessageDispatcher> CreateUIDispatcher();  // for the main thread
}  // namespace TMessageDispatcherFactory

}  // namespace Orvane
