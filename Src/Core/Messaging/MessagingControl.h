#pragma once

namespace Orvane {

// Counts the messages of all dispatchers and slows down those who post faster than others can deliver.
namespace TMessagingControl {
// Messages whose handlers have yet to run or to end. At 0, all that was posted has been dealt with.
int GetGlobalQueueDepth();

// Waits while too many messages are queued, ten minutes at most. Threads that deliver messages never wait
// here, as they would wait for themselves: neither the main thread nor a thread that has said so.
void PushbackIfNeeded();
void ExemptThisThread();

// For dispatchers. Each message is queued, then taken out, then done with.
void IncrementGlobalQueueDepth(int count = 1);
void DecrementGlobalQueueDepth(int count = 1);
void MessagesDone(int count = 1);
}  // namespace TMessagingControl

}  // namespace Orvane
