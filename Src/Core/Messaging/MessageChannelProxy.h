#pragma once

#include "Core/Messaging/MessageChannel.h"

namespace Orvane {

// Passes all on to another channel, and says who else has posted it.
class TOrvaneMessageChannelProxy : public IMessageChannel {
public:
  explicit TOrvaneMessageChannelProxy(const Ref<IMessageChannel>& channel) : FActualChannel(channel) {}

  void PostMessage(const TMessagePtr& message) override { FActualChannel->PostMessage(message); }
  bool GetEnabled() const override { return FActualChannel->GetEnabled(); }
  void SetEnabled(bool enabled) override { FActualChannel->SetEnabled(enabled); }

  // With the parent's, "Outer,Inner".
  Text GetOwnerID() const override {
    return FIncludeParentID ? Concat({FActualChannel->GetOwnerID(), u",", FOwnerID}) : FOwnerID;
  }
  void SetOwnerID(Text id) override { FOwnerID = std::move(id); }  // while nobody posts
  bool GetIncludeParentID() const override { return FIncludeParentID; }
  void SetIncludeParentID(bool include) override { FIncludeParentID = include; }

  void Subscribe(const Ref<TMessageDispatcher>& dispatcher) override {
    FActualChannel->Subscribe(dispatcher);
  }
  void UnSubscribe(const Ref<TMessageDispatcher>& dispatcher) override {
    FActualChannel->UnSubscribe(dispatcher);
  }
  TOnErrorMethod GetOnError() const override { return FActualChannel->GetOnError(); }
  void SetOnError(TOnErrorMethod onError) override { FActualChannel->SetOnError(std::move(onError)); }
  void HandleError(const Text& message) override { FActualChannel->HandleError(message); }

private:
  const Ref<IMessageChannel> FActualChannel;
  Text FOwnerID;
  bool FIncludeParentID = false;
};

}  // namespace Orvane
