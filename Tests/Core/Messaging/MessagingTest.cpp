#include "Core/Messaging/MessageChannel.h"
#include "Core/Messaging/MessageDispatcher.h"
#include "Core/Messaging/MessagingControl.h"
#include "Runtime/Exceptions.h"
#include "Runtime/Numbers.h"
#include "Runtime/Threads.h"

#include <gmock/gmock.h>

#include <map>
#include <thread>

using namespace Orvane;
using testing::ElementsAre;

namespace {

struct TNumber {
  static constexpr uint32_t ID = 0x1401;
  int Sender = 0;
  int Value = 0;
};
struct TCall {
  static constexpr uint32_t ID = 0x1402;
  std::function<void()> Work;
};
struct TOther {
  static constexpr uint32_t ID = 0x1403;
};
struct TLine {
  static constexpr uint32_t ID = 0x1404;
  TextView First;
  int Value = 0;
  TextView Second;
};
struct TSameNumber {
  static constexpr uint32_t ID = TCall::ID;
};

class TReceiver : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override {
    static const auto handlers = THandlersOf<TReceiver>()
                                     .On(&TReceiver::HandleNumber)
                                     .On(&TReceiver::HandleCall)
                                     .On(&TReceiver::HandleLine)
                                     .Otherwise(&TReceiver::NoteUnhandled);
    return handlers;
  }
  void NoteUnhandled(const IMessage& message) { Unhandled.push_back(message.ID); }
  void HandleNumber(const TNumber& number) { Numbers[number.Sender].push_back(number.Value); }
  void HandleCall(const TCall& call) { call.Work(); }
  void HandleLine(const TLine& line) {
    Lines.push_back(Concat({line.First, u"|", IntToText(line.Value), u"|", line.Second}));
  }

  std::map<int, std::vector<int>> Numbers;  // by sender
  std::vector<Text> Lines;
  std::vector<uint32_t> Unhandled;
};

class TDerivedReceiver : public TReceiver {
public:
  const TMessageHandlers& GetHandlers() const override {
    static const auto handlers =
        THandlersOf<TDerivedReceiver>(TReceiver::GetHandlers()).On(&TDerivedReceiver::HandleOther);
    return handlers;
  }
  void HandleOther(const TOther&) { Others++; }
  int Others = 0;
};

// A channel with one dispatcher and its target.
struct Line {
  explicit Line(Ref<TMessageDispatcher> dispatcher = TMessageDispatcherFactory::CreateDispatcher())
      : Dispatcher(std::move(dispatcher)) {
    Dispatcher->SetTarget(Receiver);
    Dispatcher->SetChannel(Channel);
  }
  ~Line() { End(); }
  void End() {
    if (Dispatcher) Dispatcher->SetChannel(nullptr);
    Dispatcher = nullptr;
  }
  // Returns when the handlers of all that was posted before have run.
  void WaitForAll() {
    Event done(Event::Reset::Manual);
    Channel->Send(TCall{[&] { done.Set(); }});
    ASSERT_TRUE(done.Wait(60'000));
  }

  Ref<IMessageChannel> Channel = TMessageChannelFactory::CreateChannel();
  Ref<TReceiver> Receiver = Make<TDerivedReceiver>();
  Ref<TMessageDispatcher> Dispatcher;
};

struct MainLine : Line {
  MainLine() : Line(TMessageDispatcherFactory::CreateUIDispatcher()) {}
  void SendNumbers(int count) {
    for (int i = 0; i < count; i++) Channel->Send(TNumber{0, i});
  }
  size_t Received() { return Receiver->Numbers[0].size(); }
};

std::vector<int> Counting(int count) {
  std::vector<int> numbers;
  while (int(numbers.size()) < count) numbers.push_back(int(numbers.size()));
  return numbers;
}

void WaitForDepth(int depth) {
  while (TMessagingControl::GetGlobalQueueDepth() != depth) std::this_thread::yield();
}

}  // namespace

TEST(Message, GoesToTheHandlerOfItsRecord) {
  auto receiver = Make<TDerivedReceiver>();
  auto deliver = [&](auto record) {
    receiver->GetHandlers().Dispatch(*receiver, TOVMessageWrapper<decltype(record)>(std::move(record)));
  };
  deliver(TNumber{7, 1});
  deliver(TOther{});
  deliver(TSameNumber{});  // must not be taken for a TCall
  EXPECT_THAT(receiver->Numbers[7], ElementsAre(1));
  EXPECT_EQ(receiver->Others, 1);
  EXPECT_THAT(receiver->Unhandled, ElementsAre(TCall::ID));
}

// Whatever the sender does with his texts afterwards, and however long they are.
TEST(MessagingThreads, AMessageHasItsOwnTexts) {
  Line line;
  std::vector<Text> sent;
  for (int i = 0; i < 300; i++) {
    Text first(size_t(i) * 100, u'a'), second = IntToText(i);
    line.Channel->Send(TLine{first, i, second});
    sent.push_back(Concat({first, u"|", second, u"|", second}));
    first.assign(first.size(), u'?');
  }
  line.WaitForAll();
  EXPECT_EQ(line.Receiver->Lines, sent);
}

TEST(MessagingThreads, NothingIsLostAndEachSendersOrderIsKept) {
  constexpr int Senders = 6, Count = 3000;
  Line line;
  auto second = TMessageDispatcherFactory::CreateDispatcher();
  auto secondReceiver = Make<TReceiver>();
  second->SetTarget(secondReceiver);
  second->SetChannel(line.Channel);
  std::thread senders[Senders];
  for (int sender = 0; sender < Senders; sender++)
    senders[sender] = std::thread([&, sender] {
      for (int i = 0; i < Count; i++) line.Channel->Send(TNumber{sender, i});
    });
  for (auto& sender : senders) sender.join();
  WaitForDepth(0);
  for (auto* receiver : {line.Receiver.Get(), secondReceiver.Get()})
    for (int sender = 0; sender < Senders; sender++) EXPECT_EQ(receiver->Numbers[sender], Counting(Count));
  second->SetChannel(nullptr);
}

TEST(MessagingThreads, ADispatcherEndsWhileOthersPost) {
  auto channel = TMessageChannelFactory::CreateChannel();
  std::atomic<bool> stop = false;
  std::thread senders[3];
  for (auto& sender : senders)
    sender = std::thread([&] {
      while (!stop) channel->Send(TNumber{});
    });
  for (int round = 0; round < 200; round++) {
    auto dispatcher = round % 2 ? TMessageDispatcherFactory::CreateDispatcher()
                                : TMessageDispatcherFactory::CreateUIDispatcher();
    auto receiver = Make<TReceiver>();
    dispatcher->SetTarget(receiver.Get());
    dispatcher->SetChannel(channel);
    MainQueue::Pump();
    dispatcher->SetChannel(nullptr);
  }
  stop = true;
  for (auto& sender : senders) sender.join();
  WaitForDepth(0);
}

TEST(MessagingThreads, ErrorsOfHandlersAreReportedAndDeliveryGoesOn) {
  Line line;
  std::vector<Text> errors;
  line.Channel->SetOnError([&](const Text& message) {
    errors.push_back(message);
    throw Exception(u"the reporter fails too");
  });
  for (const char16_t* message : {u"first", u"second"})
    line.Channel->Send(TCall{[=] { throw Exception(message); }});
  line.WaitForAll();
  EXPECT_THAT(errors, ElementsAre(u"first", u"second"));
}

TEST(MessagingThreads, AHandlerMayPostManyMessagesToItself) {
  Line line;
  Event done(Event::Reset::Manual);
  line.Channel->Send(TCall{[&] {
    for (int i = 0; i < 500; i++) line.Channel->Send(TNumber{0, i});
    line.Channel->Send(TCall{[&] { done.Set(); }});
  }});
  ASSERT_TRUE(done.Wait(60'000));
  EXPECT_EQ(line.Receiver->Numbers[0], Counting(500));
}

TEST(MessagingThreads, AHandlerMayDropItsOwnDispatcher) {
  Line line;
  Event dropped(Event::Reset::Manual);
  line.Channel->Send(TCall{[&] {
    line.End();
    dropped.Set();
  }});
  ASSERT_TRUE(dropped.Wait(60'000));
  WaitForDepth(0);
}

TEST(MessagingThreads, ATargetMayEndItsDispatcher) {
  struct TOwner : TReceiver {
    explicit TOwner(Event& ended) : Ended(ended) {}
    ~TOwner() override {
      Dispatcher->SetChannel(nullptr);
      Dispatcher = nullptr;
      Ended.Set();
    }
    Ref<TMessageDispatcher> Dispatcher = TMessageDispatcherFactory::CreateDispatcher();
    Event& Ended;
  };
  Event ended(Event::Reset::Manual);
  auto channel = TMessageChannelFactory::CreateChannel();
  auto owner = Make<TOwner>(ended);
  owner->Dispatcher->SetTarget(owner.Get());
  owner->Dispatcher->SetChannel(channel);
  channel->Send(TCall{[&] { owner = nullptr; }});
  EXPECT_TRUE(ended.Wait(60'000));
  WaitForDepth(0);
}

// Whoever waits for the depth to be 0 relies on the last handler having ended.
TEST(MessagingThreads, AMessageCountsUntilItsHandlerHasEnded) {
  Line line;
  Event started(Event::Reset::Manual), goOn(Event::Reset::Manual);
  line.Channel->Send(TCall{[&] {
    started.Set();
    goOn.Wait();
  }});
  started.Wait();
  EXPECT_EQ(TMessagingControl::GetGlobalQueueDepth(), 1);
  goOn.Set();
  WaitForDepth(0);
}

// The main thread ends a dispatcher whose handler is waiting for the main thread.
TEST(MessagingThreads, EndingOnTheMainThreadLetsHandlersUseIt) {
  Line line;
  Event started(Event::Reset::Manual);
  bool ran = false;
  line.Channel->Send(TCall{[&] {
    started.Set();
    MainQueue::RunAndWait([&] { ran = true; });
  }});
  started.Wait();
  line.End();
  EXPECT_TRUE(ran);
}

TEST(MessagingThreads, PostersWaitWhileTooMuchIsQueued) {
  MainLine line;
  std::thread poster([&] { line.SendNumbers(1000); });
  WaitForDepth(100);
  int most = 0;
  while (line.Received() < 1000) {
    most = std::max(most, TMessagingControl::GetGlobalQueueDepth());
    MainQueue::Pump(10);
  }
  poster.join();
  EXPECT_EQ(most, 100);
  EXPECT_EQ(line.Receiver->Numbers[0], Counting(1000));
}

TEST(MainThreadDispatcher, LeavesTimeForOtherWork) {
  MainLine line;
  line.SendNumbers(45);
  for (size_t received : {20, 40, 45}) {
    MainQueue::Pump();
    EXPECT_EQ(line.Received(), received);
  }
}

TEST(MainThreadDispatcher, DeliversAllAtOnceWhenAsked) {
  MainLine line;
  line.Dispatcher->DeliverAll();
  line.SendNumbers(1);
  MainQueue::Pump();
  EXPECT_EQ(line.Received(), 1u);
  line.SendNumbers(45);
  line.Dispatcher->DeliverAll();
  EXPECT_EQ(line.Received(), 46u);
  line.SendNumbers(1);
  for (int i = 0; i < 3; i++) MainQueue::Pump(1);
  EXPECT_EQ(line.Received(), 47u);
}

TEST(MainThreadDispatcher, HoldsItsMessagesWhileDisabled) {
  MainLine line;
  line.SendNumbers(150);
  line.Channel->Send(TCall{[&] { line.Dispatcher->SetEnabled(false); }});
  line.SendNumbers(5);
  while (line.Dispatcher->GetEnabled()) MainQueue::Pump();
  line.Channel->Send(TOther{});
  MainQueue::Pump();
  EXPECT_EQ(line.Received(), 150u);
  EXPECT_EQ(TMessagingControl::GetGlobalQueueDepth(), 0);
  line.Dispatcher->SetEnabled(true);
  EXPECT_EQ(TMessagingControl::GetGlobalQueueDepth(), 5);
  MainQueue::Pump();
  EXPECT_EQ(line.Received(), 155u);
}

TEST(MainThreadDispatcher, TakesItsQueueOutOfTheCountWhenItEnds) {
  MainLine line;
  line.SendNumbers(150);
  line.End();
  EXPECT_EQ(TMessagingControl::GetGlobalQueueDepth(), 0);
  MainQueue::Pump();
  EXPECT_EQ(line.Received(), 0u);
}
