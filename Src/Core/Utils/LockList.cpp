#include "Core/Utils/LockList.h"

namespace Orvane {

void TPMLockList::Lock(TextView name) {
  std::unique_lock lock(FLock);
  auto held = FHolders.find(name);
  if (held != FHolders.end() && held->second.Thread == std::this_thread::get_id()) {
    held->second.Count++;
    return;
  }
  FReleased.wait(lock, [&] { return !FHolders.contains(name); });
  FHolders.emplace(name, Holder{std::this_thread::get_id(), 1});
}

void TPMLockList::Unlock(TextView name) {
  std::lock_guard lock(FLock);
  auto held = FHolders.find(name);
  if (held == FHolders.end() || held->second.Thread != std::this_thread::get_id()) return;
  if (--held->second.Count > 0) return;
  FHolders.erase(held);
  FReleased.notify_all();
}

TPMLockList& LockList() {
  static auto& list = *new TPMLockList;  // outlives every thread
  return list;
}

}  // namespace Orvane
