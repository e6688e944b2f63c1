#include "Core/Messaging/MessageChannelProxy.h"
#include "Core/Messaging/MessageDispatcher.h"
#include "Core/Messaging/MessageTarget.h"
#include "Runtime/Threads.h"

#include <gmock/gmock.h>

using namespace Orvane;

namespace {

struct TNews {
  static constexpr uint32_t ID = 0x1405;
  int Value = 0;
};

class TListener : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override {
    static const auto handlers = THandlersOf<TListener>().On(&TListener::HandleNews);
    return handlers;
  }
  void HandleNews(const TNews& news) { Sum += news.Value; }
  int Sum = 0;
};

TEST(ChannelProxy, IsItsChannelUnderAnotherName) {
  auto channel = TMessageChannelFactory::CreateChannel();
  channel->SetOwnerID(u"root");
  auto child = Make<TOrvaneMessageChannelProxy>(channel), grandchild = Make<TOrvaneMessageChannelProxy>(child);
  child->SetOwnerID(u"child");
  grandchild->SetOwnerID(u"grandchild");
  EXPECT_EQ(grandchild->GetOwnerID(), u"grandchild");
  for (auto& proxy : {child, grandchild}) proxy->SetIncludeParentID(true);
  EXPECT_EQ(grandchild->GetOwnerID(), u"root,child,grandchild");
  EXPECT_EQ(channel->GetOwnerID(), u"root");

  auto listener = Make<TListener>();
  auto dispatcher = TMessageDispatcherFactory::CreateUIDispatcher();
  dispatcher->SetTarget(listener);
  dispatcher->SetChannel(grandchild);
  channel->Send(TNews{1});
  grandchild->Send(TNews{2});
  child->SetEnabled(false);
  channel->Send(TNews{4});
  MainQueue::Pump();
  EXPECT_EQ(listener->Sum, 3);
  dispatcher->SetChannel(nullptr);
}

}  // namespace
