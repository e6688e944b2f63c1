#include "Runtime/Exceptions.h"
#include "Runtime/Object.h"
#include "Runtime/Threads.h"
#include "Runtime/WorkerThread.h"

#include <gtest/gtest.h>

#include <memory>
#include <thread>

using namespace Orvane;

namespace {
struct Counted : TObject {
  explicit Counted(std::atomic<int>& alive) : Alive(alive) { Alive++; }
  ~Counted() override { Alive--; }
  std::atomic<int>& Alive;
};
}  // namespace

TEST(ObjectThreads, WeakReferencesNeverSeeADyingObject) {
  std::atomic<int> alive = 0;
  for (int round = 0; round < 200; round++) {
    auto object = Make<Counted>(alive);
    WeakRef<Counted> weak = object;
    std::thread reader([&] {
      while (auto held = weak.Data()) EXPECT_GT(held->Alive, 0);
    });
    object = nullptr;
    reader.join();
    EXPECT_FALSE(weak.IsAlive());
  }
  EXPECT_EQ(alive, 0);
}

TEST(MainQueueThreads, TheWaitingMainThreadRunsWhatOthersHandToIt) {
  Event done(Event::Reset::Manual);
  int runs = 0;
  std::thread worker([&] {
    for (int i = 0; i < 100; i++) MainQueue::RunAndWait([&] { runs++; });
    EXPECT_THROW(MainQueue::RunAndWait([] { throw Exception(u"passed on"); }), Exception);
    done.Set();
  });
  EXPECT_TRUE(done.Wait(60'000));
  worker.join();
  EXPECT_EQ(runs, 100);
}

TEST(MainQueue, ErrorsOfPostedWorkDontEndTheWaitsOfOthers) {
  Event done(Event::Reset::Manual);
  MainQueue::Post([] { throw Exception(u"from elsewhere"); });
  MainQueue::Post([&] { done.Set(); });
  EXPECT_TRUE(done.Wait(60'000));
}

TEST(MainQueue, WhatEndsWithPostedWorkMayPostToo) {
  Event done(Event::Reset::Manual);
  auto poster = [&](void*) { MainQueue::Post([&] { done.Set(); }); };
  MainQueue::Post([held = std::shared_ptr<void>(&done, poster)] {});
  EXPECT_TRUE(done.Wait(60'000));
}

TEST(EventThreads, AnAutoEventLetsOneThrough) {
  Event event(Event::Reset::Auto);
  std::atomic<int> through = 0;
  std::thread waiters[3];
  for (auto& waiter : waiters) waiter = std::thread([&] { event.Wait(), through++; });
  event.Set();
  while (through == 0) std::this_thread::yield();
  EXPECT_EQ(through, 1);
  while (through < 3) event.Set();
  for (auto& waiter : waiters) waiter.join();
  event.Clear();
  EXPECT_FALSE(event.Wait(1));
}

TEST(WorkerThreads, EndWithTheirWork) {
  std::vector<int> done;
  {
    WorkerThread worker("test");
    worker.Post([&] { MainQueue::RunAndWait([&] { done.push_back(1); }); });
    worker.Post([&] { worker.Post([&] { done.push_back(3); }); });
    worker.Post([&] { done.push_back(2); });
  }
  EXPECT_EQ(done, (std::vector{1, 2, 3}));
}
