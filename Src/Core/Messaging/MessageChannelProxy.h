#pragma once

#include "Core/Messaging/MessageChannel.h"

namespace Orvane {

// Another channel under a name of its own: an included project tells its parent's listeners who it is. All
// else is as if it were done to that channel itself.
class TOrvaneMessageChannelProxy : public IMessageChannel {
public:
  explicit TOrvaneMessageChannelProxy(const Ref<IMessageChannel>& actualChannel) : FActualChannel(actualChannel) {}

  // With the parent's IDs before it, if they are to be included: "parent,child".
  Text GetOwnerID() const override {
    return FIncludeParentID ? Concat({FActualChannel->GetOwnerID(), u",", FOwnerID}) : FOwnerID;
  }
  // These two are set before others get to see the channel.
  void SetOwnerID(Text id) override { FOwnerID = std::move(id); }
  void SetIncludeParentID(bool include) override { FIncludeParentID = include; }
  bool GetIncludeParentID() const override { return FIncludeParentID; }

  bool IsHeard(uint32_t messageID) const override { return FActualChannel->IsHeard(messageID); }
  void PostMessage(const TMessagePtr& message) override { FActualChannel->PostMessage(message); }
  bool GetEnabled() const override { return FActualChannel->GetEnabled(); }
  void SetEnabled(bool enabled) override { FActualChannel->SetEnabled(enabled); }
  void Subscribe(const Ref<TMessageDispatcher>& dispatcher) override { FActualChannel->Subscribe(dispatcher); }
  void UnSubscribe(const Ref<TMessageDispatcher>& dispatcher) override { FActualChannel->UnSubscribe(dispatcher); }
  TOnErrorMethod GetOnError() const override { return FActualChannel->GetOnError(); }
  void SetOnError(TOnErrorMethod onError) override { FActualChannel->SetOnError(std::move(onError)); }
  void HandleError(const Text& message) override { FActualChannel->HandleError(message); }

private:
  const Ref<IMessageChannel> FActualChannel;
  Text FOwnerID;
  bool FIncludeParentID = false;
};

}  // namespace Orvane
