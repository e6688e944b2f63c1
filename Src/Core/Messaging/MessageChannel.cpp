/*
 * Passes posted messages to the dispatchers subscribed at that moment. Send asks IsHeard first, so
 * a record that nobody takes never becomes a message; PostMessage then walks a snapshot of the
 * dispatcher list. One mutex guards the list, the owner ID and the error callback, but it is held
 * neither while dispatchers queue a message nor while the callback runs.
 */
#include "Core/Messaging/MessageChannel.h"

#include "Core/Messaging/MessageDispatcher.h"
#include "Core/Messaging/MessagingControl.h"

#include <algorithm>
#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

namespace Orvane {
namespace {

class TOrvaneMessageChannel : public IMessageChannel {
public:
  bool IsHeard(uint32_t messageID) const override;
  void PostMessage(const TMessagePtr& message) override;

  bool GetEnabled() const override { return FEnabled; }
  void SetEnabled(bool enabled) override { FEnabled = enabled; }
  Text GetOwnerID() const override { return Locked(FOwnerID); }
  void SetOwnerID(Text id) override { SetLocked(FOwnerID, std::move(id)); }
  bool GetIncludeParentID() const override { return FIncludeParentID; }
  void SetIncludeParentID(bool include) override { FIncludeParentID = include; }

  void Subscribe(const Ref<TMessageDispatcher>& dispatcher) override;
  void UnSubscribe(const Ref<TMessageDispatcher>& dispatcher) override;

  TOnErrorMethod GetOnError() const override { return Locked(FOnError); }
  void SetOnError(TOnErrorMethod onError) override { SetLocked(FOnError, std::move(onError)); }
  // Calls a copy, with the lock released, so the callback may itself use SetOnError.
  void HandleError(const Text& message) override {
    if (auto onError = GetOnError()) onError(message);
  }

private:
  using Dispatchers = std::vector<Ref<TMessageDispatcher>>;

  template <class T> T Locked(const T& field) const {
    std::lock_guard lock(FLock);
    return field;
  }
  // The old value ends after the lock is released, as its destructor may call anything.
  template <class T> void SetLocked(T& field, T value) {
    std::lock_guard lock(FLock);
    std::swap(field, value);
  }
  template <class Change> void ChangeDispatchers(Change change);

  std::atomic<bool> FEnabled = true;
  std::atomic<bool> FIncludeParentID = false;
  mutable std::mutex FLock;  // guards the fields below
  // Replaced, never changed: posting takes it as it is.
  std::shared_ptr<const Dispatchers> FDispatchers = std::make_shared<Dispatchers>();
  Text FOwnerID;
  TOnErrorMethod FOnError;
};

template <class Change>
void TOrvaneMessageChannel::ChangeDispatchers(Change change) {
  // Outlives the lock: a dispatcher that ends waits for its handler, and that may post.
  std::shared_ptr<const Dispatchers> old;
  std::lock_guard lock(FLock);
  // Copied under the lock, or one of two simultaneous changes would be lost.
  auto changed = std::make_shared<Dispatchers>(*FDispatchers);
  change(*changed);
  old = std::exchange(FDispatchers, std::move(changed));
}

void TOrvaneMessageChannel::Subscribe(const Ref<TMessageDispatcher>& dispatcher) {
  ChangeDispatchers([&](Dispatchers& list) {
    // A second entry would queue every message twice for the same dispatcher.
    if (std::ranges::find(list, dispatcher) == list.end()) list.push_back(dispatcher);
  });
}

void TOrvaneMessageChannel::UnSubscribe(const Ref<TMessageDispatcher>& dispatcher) {
  ChangeDispatchers([&](Dispatchers& list) { std::erase(list, dispatcher); });
}

bool TOrvaneMessageChannel::IsHeard(uint32_t messageID) const {
  if (!FEnabled) return false;
  std::lock_guard lock(FLock);
  // Takes needs no lock of the dispatcher, so asking under this one can't deadlock.
  return std::ranges::any_of(*FDispatchers, [&](auto& dispatcher) { return dispatcher->Takes(messageID); });
}

void TOrvaneMessageChannel::PostMessage(const TMessagePtr& message) {
  if (!FEnabled) return;
  // May wait, so it comes before the snapshot and outside the lock.
  TMessagingControl::PushbackIfNeeded();
  // If this holds A and B when B unsubscribes, B still gets this message, and stays alive until
  // the loop ends; the next post sees only A.
  auto dispatchers = Locked(FDispatchers);
  for (auto& dispatcher : *dispatchers)
    if (FEnabled) dispatcher->PostMessage(message);
}

}  // namespace

// Starts enabled but without dispatchers, so IsHeard is false until one subscribes.
Ref<IMessageChannel> TMessageChannelFactory::CreateChannel() { return Make<TOrvaneMessageChannel>(); }

}  // namespace Orvane
