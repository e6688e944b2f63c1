#include "Core/Messaging/MessageDispatcher.h"

#include "Core/Messaging/MessageChannel.h"
#include "Core/Messaging/MessagingControl.h"
#include "Runtime/Threads.h"

#include <deque>
#include <thread>

namespace Orvane {
namespace {

// Waking a thread costs more than delivering a message. So a dispatcher's thread that has run out of them stays up for
// a moment, in which posters needn't wake it unless many are waiting.
constexpr int64_t StaysUpFor = 1;  // milliseconds
constexpr size_t ManyMessages = 40;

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

  // These two tell whether somebody must be woken to empty the queue.
  bool Put(const TMessagePtr& message);
  bool SetEnabled(bool enabled);
  bool DeliverSome();
  bool StayUp();
  bool WaitForWork();
  void Close();

private:
  bool HoldsMessages() const { return OnMainThread && !Enabled; }
  bool HasWork() const { return !Queue.empty() && !HoldsMessages(); }
  void Deliver(TMessagePtr message, Ref<IMessageTarget> target);
  void ReportError(const std::exception& error);
};

bool TMessageDispatcher::Inbox::Put(const TMessagePtr& message) {
  std::lock_guard lock(Lock);
  if (!Enabled) return false;
  Queue.push_back(message);
  TMessagingControl::IncrementGlobalQueueDepth();
  return !std::exchange(Awake, true) || (StaysUp && Queue.size() == ManyMessages);
}

// Messages that are held don't count: whoever waits for the count to fall would wait in vain.
bool TMessageDispatcher::Inbox::SetEnabled(bool enabled) {
  std::lock_guard lock(Lock);
  if (enabled == Enabled) return false;
  Enabled = enabled;
  if (!OnMainThread || Queue.empty()) return false;
  int count = int(Queue.size());
  if (enabled) {
    TMessagingControl::IncrementGlobalQueueDepth(count);
    return !std::exchange(Awake, true);
  }
  TMessagingControl::DecrementGlobalQueueDepth(count);
  TMessagingControl::MessagesDone(count);
  return false;
}

// Delivers some messages and tells whether there are more. Not all: the main thread has other work too.
bool TMessageDispatcher::Inbox::DeliverSome() {
  constexpr int AtMost = 20;
  std::unique_lock lock(Lock);
  Deliverer = std::this_thread::get_id();
  for (int count = 0; count < AtMost && HasWork(); count++) {
    TMessagePtr message = std::move(Queue.front());
    Queue.pop_front();
    TMessagingControl::DecrementGlobalQueueDepth();
    Ref<IMessageTarget> target = Target.Data();
    lock.unlock();
    Deliver(std::move(message), std::move(target));
    TMessagingControl::MessagesDone();
    lock.lock();
  }
  Deliverer = {};
  if (Closed) HandlerEnded.Set();
  if (HasWork()) return true;
  StaysUp = !OnMainThread && !Closed;
  Awake = StaysUp;
  return false;
}

// Tells whether messages have come in the meantime.
bool TMessageDispatcher::Inbox::StayUp() {
  WorkArrived.Wait(StaysUpFor);
  std::lock_guard lock(Lock);
  StaysUp = false;
  return Awake = HasWork();
}

void TMessageDispatcher::Inbox::Deliver(TMessagePtr message, Ref<IMessageTarget> target) {
  if (!target) return;
  try {
    target->GetHandlers().Dispatch(*target, *message);
  } catch (const std::exception& error) {
    if (!OnMainThread) ReportError(error);  // a display that fails is no error of the build
  }
}

void TMessageDispatcher::Inbox::ReportError(const std::exception& error) {
  std::unique_lock lock(Lock);
  Ref<IMessageChannel> channel = Channel.Data();
  lock.unlock();
  try {
    if (channel) channel->HandleError(FromUtf8(error.what()));
  } catch (const std::exception&) {
    // There is nobody left to tell.
  }
}

bool TMessageDispatcher::Inbox::WaitForWork() {
  std::unique_lock lock(Lock);
  if (Closed) return false;  // StayUp may have taken the signal of the end
  lock.unlock();
  WorkArrived.Wait();
  lock.lock();
  return !Closed;
}

void TMessageDispatcher::Inbox::Close() {
  std::unique_lock lock(Lock);
  Closed = true;
  int count = HoldsMessages() ? 0 : int(Queue.size());
  TMessagingControl::DecrementGlobalQueueDepth(count);
  TMessagingControl::MessagesDone(count);
  auto dropped = std::exchange(Queue, {});
  bool handlerRuns = Deliverer != std::thread::id() && Deliverer != std::this_thread::get_id();
  lock.unlock();
  if (handlerRuns) HandlerEnded.Wait();
}

TMessageDispatcher::TMessageDispatcher(RunsOn runsOn) : FInbox(std::make_shared<Inbox>(runsOn)) {
  if (runsOn == RunsOn::OwnThread) FInbox->Thread = std::thread(RunThread, FInbox);
}

TMessageDispatcher::~TMessageDispatcher() {
  FInbox->Close();
  std::thread& thread = FInbox->Thread;
  if (!thread.joinable()) return;
  FInbox->WorkArrived.Set();
  if (thread.get_id() == std::this_thread::get_id()) thread.detach();  // a handler dropped its own dispatcher
  else thread.join();
}

void TMessageDispatcher::RunThread(const std::shared_ptr<Inbox>& inbox) {
  TMessagingControl::ExemptThisThread();
  while (inbox->WaitForWork())
    do
      while (inbox->DeliverSome()) continue;
    while (inbox->StayUp());
}

void TMessageDispatcher::Wake(const std::shared_ptr<Inbox>& inbox) {
  if (!inbox->OnMainThread) return inbox->WorkArrived.Set();
  MainQueue::Post([inbox] {
    if (inbox->DeliverSome()) Wake(inbox);
  });
}

void TMessageDispatcher::PostMessage(const TMessagePtr& message) {
  if (FInbox->Put(message)) Wake(FInbox);
}

bool TMessageDispatcher::GetEnabled() const {
  std::lock_guard lock(FInbox->Lock);
  return FInbox->Enabled;
}

void TMessageDispatcher::SetEnabled(bool enabled) {
  if (FInbox->SetEnabled(enabled)) Wake(FInbox);
}

Ref<IMessageTarget> TMessageDispatcher::GetTarget() const {
  std::lock_guard lock(FInbox->Lock);
  return FInbox->Target.Data();
}

void TMessageDispatcher::SetTarget(WeakRef<IMessageTarget> target) {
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
