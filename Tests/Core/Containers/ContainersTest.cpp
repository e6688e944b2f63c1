#include "Core/Utils/LockList.h"
#include "Core/Utils/Strings/AntiRecursionStack.h"
#include "Core/Utils/Strings/InterfacedStringList.h"
#include "Runtime/Threads.h"

#include <gmock/gmock.h>

#include <atomic>

using namespace Orvane;

TEST(InterfacedStringList, PassesOverWhatIsNotThere) {
  auto object = Make<TStrings>();
  auto list = Make<TInterfacedStringList>();
  list->Add(u"plain");
  list->AddObject(u"carrier", object);
  list->Delete(-1);
  list->Delete(2);
  list->Remove(nullptr);  // must not take "plain" for its own
  EXPECT_EQ(list->GetCount(), 2);
  list->Remove(object.Get());
  EXPECT_EQ(list->GetText(), u"plain\r\n");
  EXPECT_EQ(object->GetRefCount(), 1);
}

TEST(AntiRecursionStack, RefusesANameThatIsOnIt) {
  auto stack = TAntiRecursionStack::CreateStack();
  EXPECT_TRUE(stack->Push(u"A"));
  EXPECT_FALSE(stack->Push(u"a"));
  EXPECT_TRUE(stack->Push(u"b"));
  EXPECT_EQ(stack->Pop(), u"b");
  EXPECT_EQ(stack->Pop(), u"A");
  EXPECT_EQ(stack->Pop(), u"");
}

TEST(LockListThreads, OneThreadAtATimeHasANameAndMayTakeItAgain) {
  int inside = 0;
  std::thread threads[4];
  for (auto& thread : threads)
    thread = std::thread([&] {
      for (int i = 0; i < 200; i++) {
        LockList().Lock(u"Build");
        LockList().Lock(u"BUILD");
        LockList().Unlock(u"build");
        EXPECT_EQ(++inside, 1);
        inside--;
        LockList().Unlock(u"Build");
      }
    });
  for (auto& thread : threads) thread.join();
}

TEST(LockListThreads, OnlyTheHolderGivesALockBack) {
  LockList().Lock(u"x");
  Event waits(Event::Reset::Manual);
  std::atomic<bool> taken = false;
  std::thread other([&] {
    LockList().Unlock(u"x");
    LockList().Lock(u"y");
    waits.Set();
    LockList().Lock(u"x");
    taken = true;
    LockList().Unlock(u"x");
    LockList().Unlock(u"y");
  });
  waits.Wait();
  EXPECT_FALSE(taken);
  LockList().Unlock(u"x");
  other.join();
  EXPECT_TRUE(taken);
}
