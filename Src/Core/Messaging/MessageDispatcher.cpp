#include "Core/Messaging/MessageDispatcher.h"

#include "Core/Messaging/MessageChannel.h"
#include "Core/Messaging/MessagingControl.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Threads.h"

#include <algorithm>
#include <atomic>
#include <deque>
#include <thread>
#include <vector>

namespace Orvane {
namespace {

// Waking a thread costs more than delivering a message. So a thread without messages looks again a moment
// later, and posters needn't wake it until then, unless many messages wait.
constexpr int64_t StaysUpFor = 1;  // milliseconds
constexpr int64_t SilentAfter = 1000;
constexpr size_t ManyMessages = 40;  // two listeners together stay below what holds posters up
constexpr size_t AtMostAtOnce = 20;  // on the main thread, which has other work too

enum class TWake { NotNeeded, ToDeliver, BeforeItsTime };

}  // namespace

struct TMessageDispatcher::Inbox {
  explicit Inbox(RunsOn runsOn) : OnMainThread(runsOn == RunsOn::MainThread) {}

  const bool OnMainThread;
  std::thread Thread;  // unless on the main thread
  Event WorkArrived{Event::Reset::Auto};
  Event HandlerEnded{Event::Reset::Auto};  // for who waits in Close

  std::mutex Lock;  // guards the fields below
  std::deque<TMessagePtr> Queue;
  WeakRef<IMessageTarget> Target;
  WeakRef<IMessageChannel> Channel;
  bool Enabled = true;
  bool Closed = false;
  bool Awake = false;         // somebody empties the queue, or is about to
  bool StaysUp = false;       // and is waiting for more
  std::thread::id Deliverer;  // the thread that does so now

  std::atomic<const TMessageHandlers*> Handlers = nullptr;  // of the target's class
  std::atomic<bool> Halted = false;  // what was taken out of the queue isn't to be delivered either

  // These three functions hold the inbox by a reference of their own: a handler may drop the last other one.
  static void RunThread(const std::shared_ptr<Inbox>& inbox);
  static void DeliverOnMainThread(const std::shared_ptr<Inbox>& inbox);
  static void Wake(const std::shared_ptr<Inbox>& inbox, TWake how);

  TWake Put(const TMessagePtr& message);
  TWake SetEnabled(bool enabled);
  bool DeliverSome();
  void DeliverAll();
  bool LookAgain();
  bool WaitForWork();
  void Close();

private:
  bool HoldsMessages() const { return OnMainThread && !Enabled; }
  bool HasWork() const { return !Queue.empty() && !HoldsMessages(); }
  std::deque<TMessagePtr> TakeSome();
  void PutBack(std::deque<TMessagePtr>& messages, size_t done);
  void Deliver(const IMessage& message, IMessageTarget& target);
  void TellOfSilence();
  void ReportError(const std::exception& error);
};

TWake TMessageDispatcher::Inbox::Put(const TMessagePtr& message) {
  std::lock_guard lock(Lock);
  if (!Enabled) return TWake::NotNeeded;
  Queue.push_back(message);
  TMessagingControl::IncrementGlobalQueueDepth();
  if (!std::exchange(Awake, true)) return TWake::ToDeliver;
  return StaysUp && Queue.size() == ManyMessages ? TWake::BeforeItsTime : TWake::NotNeeded;
}

// Messages that are held don't count: whoever waits for the count to fall would wait in vain.
TWake TMessageDispatcher::Inbox::SetEnabled(bool enabled) {
  std::lock_guard lock(Lock);
  if (enabled == Enabled) return TWake::NotNeeded;
  Enabled = enabled;
  Halted = Closed || HoldsMessages();
  if (!OnMainThread || Queue.empty()) return TWake::NotNeeded;
  int count = int(Queue.size());
  if (enabled) {
    TMessagingControl::IncrementGlobalQueueDepth(count);
    return std::exchange(Awake, true) ? TWake::NotNeeded : TWake::ToDeliver;
  }
  TMessagingControl::DecrementGlobalQueueDepth(count);
  TMessagingControl::MessagesDone(count);
  return TWake::NotNeeded;
}

// Delivers some messages and tells whether there are more.
bool TMessageDispatcher::Inbox::DeliverSome() {
  std::deque<TMessagePtr> messages;
  Ref<IMessageTarget> target;  // both may end here, but not under the lock
  std::unique_lock lock(Lock);
  Deliverer = std::this_thread::get_id();
  messages = TakeSome();
  target = Target.Data();
  lock.unlock();
  TMessagingControl::DecrementGlobalQueueDepth(int(messages.size()));  // posters that it wakes need the lock
  size_t done = 0;
  for (; done < messages.size() && !Halted; done++)
    if (target) Deliver(*messages[done], *target);
  TMessagingControl::MessagesDone(int(done));
  lock.lock();
  PutBack(messages, done);
  Deliverer = {};
  if (Closed) HandlerEnded.Set();
  if (HasWork()) return true;
  Awake = StaysUp = !Closed;
  return false;
}

void TMessageDispatcher::Inbox::DeliverAll() {
  std::unique_lock lock(Lock);
  const bool hasWork = HasWork();
  lock.unlock();
  if (!hasWork) return;  // then nobody is awake, and none must seem to be
  while (DeliverSome()) continue;
}

std::deque<TMessagePtr> TMessageDispatcher::Inbox::TakeSome() {
  if (!HasWork()) return {};
  if (!OnMainThread || Queue.size() <= AtMostAtOnce) return std::exchange(Queue, {});
  const auto end = Queue.begin() + AtMostAtOnce;
  std::deque<TMessagePtr> messages(std::move_iterator(Queue.begin()), std::move_iterator(end));
  Queue.erase(Queue.begin(), end);
  return messages;
}

// A handler has disabled its dispatcher, or ended it, before the other messages were delivered.
void TMessageDispatcher::Inbox::PutBack(std::deque<TMessagePtr>& messages, size_t done) {
  const size_t count = messages.size() - done;
  if (count == 0) return;
  if (!Closed) Queue.insert(Queue.begin(), messages.begin() + ptrdiff_t(done), messages.end());
  if (HasWork()) TMessagingControl::IncrementGlobalQueueDepth(int(count));
  TMessagingControl::MessagesDone(int(count));
}

// Tells whether messages have come in the meantime.
bool TMessageDispatcher::Inbox::LookAgain() {
  std::lock_guard lock(Lock);
  StaysUp = false;
  return Awake = HasWork();
}

void TMessageDispatcher::Inbox::Deliver(const IMessage& message, IMessageTarget& target) {
  try {
    target.GetHandlers().Dispatch(target, message);
  } catch (const std::exception& error) {
    if (!OnMainThread) ReportError(error);  // a display that fails is no error of the build
  }
}

void TMessageDispatcher::Inbox::ReportError(const std::exception& error) {
  std::unique_lock lock(Lock);
  Ref<IMessageChannel> channel = Channel.Data();
  lock.unlock();
  try {
    if (channel) channel->HandleError(MessageOf(error));
  } catch (const std::exception&) {
    // There is nobody left to tell.
  }
}

bool TMessageDispatcher::Inbox::WaitForWork() {
  std::unique_lock lock(Lock);
  if (Closed) return false;  // the signal of the end may have been taken while it stayed up
  lock.unlock();
  if (!WorkArrived.Wait(SilentAfter)) {
    TellOfSilence();
    WorkArrived.Wait();
  }
  lock.lock();
  return !Closed;
}

void TMessageDispatcher::Inbox::TellOfSilence() {
  std::unique_lock lock(Lock);
  if (Closed) return;
  Deliverer = std::this_thread::get_id();
  Ref<IMessageTarget> target = Target.Data();
  lock.unlock();
  try {
    if (target) target->HandleSilence();
  } catch (const std::exception& error) {
    ReportError(error);
  }
  target = nullptr;  // it may end here, but not under the lock
  lock.lock();
  Deliverer = {};
  if (Closed) HandlerEnded.Set();
}

void TMessageDispatcher::Inbox::Close() {
  std::unique_lock lock(Lock);
  Closed = Halted = true;
  int count = HoldsMessages() ? 0 : int(Queue.size());
  TMessagingControl::DecrementGlobalQueueDepth(count);
  TMessagingControl::MessagesDone(count);
  auto dropped = std::exchange(Queue, {});
  bool handlerRuns = Deliverer != std::thread::id() && Deliverer != std::this_thread::get_id();
  lock.unlock();
  if (handlerRuns) HandlerEnded.Wait();
}

void TMessageDispatcher::Inbox::RunThread(const std::shared_ptr<Inbox>& inbox) {
  TMessagingControl::ExemptThisThread();
  while (inbox->WaitForWork())
    do {
      while (inbox->DeliverSome()) continue;
      inbox->WorkArrived.Wait(StaysUpFor);
    } while (inbox->LookAgain());
}

void TMessageDispatcher::Inbox::DeliverOnMainThread(const std::shared_ptr<Inbox>& inbox) {
  if (inbox->DeliverSome()) return Wake(inbox, TWake::ToDeliver);
  MainQueue::PostForLater([inbox] {
    if (inbox->LookAgain()) DeliverOnMainThread(inbox);
  });
}

void TMessageDispatcher::Inbox::Wake(const std::shared_ptr<Inbox>& inbox, TWake how) {
  if (how == TWake::NotNeeded) return;
  if (!inbox->OnMainThread) inbox->WorkArrived.Set();
  else if (how == TWake::BeforeItsTime) MainQueue::WakeUp();
  else MainQueue::Post([inbox] { DeliverOnMainThread(inbox); });
}

TMessageDispatcher::TMessageDispatcher(RunsOn runsOn) : FInbox(std::make_shared<Inbox>(runsOn)) {
  if (runsOn == RunsOn::OwnThread) FInbox->Thread = std::thread(Inbox::RunThread, FInbox);
}

TMessageDispatcher::~TMessageDispatcher() {
  FInbox->Close();
  std::thread& thread = FInbox->Thread;
  if (!thread.joinable()) return;
  FInbox->WorkArrived.Set();
  if (thread.get_id() == std::this_thread::get_id()) thread.detach();  // a handler dropped its own dispatcher
  else thread.join();
}

bool TMessageDispatcher::Takes(uint32_t messageID) const {
  const TMessageHandlers* handlers = FInbox->Handlers;
  return handlers && handlers->Take(messageID);
}

void TMessageDispatcher::PostMessage(const TMessagePtr& message) {
  if (Takes((*message).ID)) Inbox::Wake(FInbox, FInbox->Put(message));
}

void TMessageDispatcher::DeliverAll() { FInbox->DeliverAll(); }

bool TMessageDispatcher::GetEnabled() const {
  std::lock_guard lock(FInbox->Lock);
  return FInbox->Enabled;
}

void TMessageDispatcher::SetEnabled(bool enabled) {
  Inbox::Wake(FInbox, FInbox->SetEnabled(enabled));
}

Ref<IMessageTarget> TMessageDispatcher::GetTarget() const {
  std::lock_guard lock(FInbox->Lock);
  return FInbox->Target.Data();
}

void TMessageDispatcher::SetTarget(WeakRef<IMessageTarget> target) {
  const Ref<IMessageTarget> alive = target.Data();
  FInbox->Handlers = alive ? &alive->GetHandlers() : nullptr;
  std::lock_guard lock(FInbox->Lock);
  FInbox->Target = std::move(target);
}

Ref<IMessageChannel> TMessageDispatcher::GetChannel() const {
  std::lock_guard lock(FInbox->Lock);
  return FInbox->Channel.Data();
}

void TMessageDispatcher::SetChannel(const Ref<IMessageChannel>& channel) {
  Ref<TMessageDispatcher> self(this);  // the old channel may have been all that held it
  Ref<IMessageChannel> old = GetChannel();
  if (channel == old) return;
  {
    std::lock_guard lock(FInbox->Lock);
    FInbox->Channel = channel;
  }
  if (old) old->UnSubscribe(self);
  if (channel) channel->Subscribe(self);
}

Ref<TMessageDispatcher> TMessageDispatcherFactory::CreateDispatcher() {
  return Make<TMessageDispatcher>(TMessageDispatcher::RunsOn::OwnThread);
}

Ref<TMessageDispatcher> TMessageDispatcherFactory::CreateUIDispatcher() {
  return Make<TMessageDispatcher>(TMessageDispatcher::RunsOn::MainThread);
}

}  // namespace Orvane
