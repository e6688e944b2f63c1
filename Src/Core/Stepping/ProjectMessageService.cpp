/*
 * Keeps a list of subscribers without duplicates and passes project messages to them in the order
 * in which they subscribed.
 */
#include "Core/Stepping/ProjectMessageService.h"

#include <algorithm>

namespace Orvane {

bool TProjectMessageService::SubScribe(const Ref<IMessageTarget>& subscriber) {
  std::lock_guard lock(FLock);
  if (std::ranges::find(FSubscribers, subscriber) != FSubscribers.end()) return false;
  FSubscribers.push_back(subscriber);
  return true;
}

void TProjectMessageService::UnSubScribe(const Ref<IMessageTarget>& subscriber) {
  std::lock_guard lock(FLock);
  std::erase(FSubscribers, subscriber);
}

void TProjectMessageService::Deliver(const IMessage& message) {
  std::unique_lock lock(FLock);
  auto subscribers = FSubscribers;  // whoever is told may unsubscribe
  // A handler may call SubScribe or UnSubScribe, which take this same lock and would block if it
  // were still held. The copied references keep the subscribers alive, but one that has just
  // unsubscribed may still be told.
  lock.unlock();
  for (auto& subscriber : subscribers) subscriber->GetHandlers().Dispatch(*subscriber, message);
}

TProjectMessageService& ProjectRunnerMessageService() {
  static auto& service = *new TProjectMessageService;  // outlives every thread
  return service;
}

}  // namespace Orvane
