#include "Core/Messaging/MessageChannel.h"
#include "Core/Messaging/MessageDispatcher.h"
#include "Core/Messaging/MessagingControl.h"

#include <benchmark/benchmark.h>

#include <deque>
#include <mutex>
#include <thread>

using namespace Orvane;

namespace {

struct TStatusLine {
  static constexpr uint32_t ID = 1;
  TextView Status;
};

class TStatusCounter : public TObject, public IMessageTarget {
public:
  const TMessageHandlers& GetHandlers() const override {
    static const auto handlers = THandlersOf<TStatusCounter>().On(&TStatusCounter::HandleStatus);
    return handlers;
  }
  void HandleStatus(const TStatusLine& line) { Length += line.Status.size(); }
  size_t Length = 0;
};

constexpr int Count = 100'000;

// The least that a status line can cost on its way: copied into a queue with a lock, and dropped by another thread.
void HandOverBare(benchmark::State& state) {
  for (auto _ : state) {
    std::mutex lock;
    std::deque<Text> queue;
    std::thread poster([&] {
      for (int i = 0; i < Count; i++) {
        std::lock_guard guard(lock);
        queue.emplace_back(u"Compiling the next of many source files");
      }
    });
    for (int taken = 0; taken < Count;) {
      std::deque<Text> lines;
      std::unique_lock guard(lock);
      std::swap(lines, queue);
      guard.unlock();
      taken += int(lines.size());
      if (lines.empty()) std::this_thread::yield();
    }
    poster.join();
  }
  state.SetItemsProcessed(state.iterations() * Count);
}
BENCHMARK(HandOverBare)->UseRealTime()->Unit(benchmark::kMillisecond);

// What a status line costs from its posting to the end of its handler.
void PostAndDeliver(benchmark::State& state) {
  auto channel = TMessageChannelFactory::CreateChannel();
  auto dispatcher = TMessageDispatcherFactory::CreateDispatcher();
  auto counter = Make<TStatusCounter>();
  dispatcher->SetTarget(counter);
  dispatcher->SetChannel(channel);
  for (auto _ : state) {
    std::thread poster([&] {  // the main thread would be spared the back-pressure
      for (int i = 0; i < Count; i++) channel->Send(TStatusLine{u"Compiling the next of many source files"});
    });
    poster.join();
    while (TMessagingControl::GetGlobalQueueDepth() > 0) std::this_thread::yield();
  }
  state.SetItemsProcessed(state.iterations() * Count);
  dispatcher->SetChannel(nullptr);
}
BENCHMARK(PostAndDeliver)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace
