#include "Libraries/HttpClient/CancellationToken.h"

#include "Support.h"

#include <gmock/gmock.h>

#include <thread>

using namespace Orvane;

TEST(CancellationToken, IsCancelledUntilItIsReset) {
  const auto source = TCancellationTokenSourceFactory::Create();
  const auto token = source->GetToken();
  source->Reset();
  for (const bool cancelled : {false, true, true, false}) {
    cancelled ? source->Cancel() : source->Reset();
    EXPECT_EQ(token->IsCancelled(), cancelled);
    for (int asked = 0; asked < 2; asked++)
      EXPECT_EQ(token->WaitFor(0), cancelled ? TWaitResult::wrSignaled : TWaitResult::wrTimeout);
  }
}

TEST(CancellationTokenThreads, WakesWhoeverWaits) {
  const auto source = TCancellationTokenSourceFactory::Create();
  std::thread waiting([token = source->GetToken()] {
    EXPECT_EQ(token->WaitFor(), TWaitResult::wrSignaled);
    EXPECT_TRUE(token->IsCancelled());
  });
  source->Cancel();
  waiting.join();
}

TEST(CancellationToken, MayBeOfAClassOfTheHost) {
  struct TOther : TCancellationTokenBase {};
  struct TUncontrolled : TCancellationTokenBase, ICancellationToken {
    int GetHandle() const override { return -1; }
    bool IsCancelled() const override { return false; }
    TWaitResult WaitFor(int64_t) const override { return TWaitResult::wrError; }
  };
  using TFactory = TCancellationTokenSourceFactory;
  TFactory::RegisterTokenClass([] () -> Ref<TCancellationTokenBase> { return Make<TOther>(); });
  EXPECT_EQ(ErrorOf(TFactory::Create),
            u"Registered Token class does not implement required interface ICancellationToken");
  TFactory::RegisterTokenClass([] () -> Ref<TCancellationTokenBase> { return Make<TUncontrolled>(); });
  EXPECT_EQ(ErrorOf(TFactory::Create),
            u"Registered Token class does not implement required interface ICancellationTokenManage");
  TFactory::RegisterTokenClass([] () -> Ref<TCancellationTokenBase> { return Make<TCancellationToken>(); });
  EXPECT_FALSE(TFactory::Create()->GetToken()->IsCancelled());
}
