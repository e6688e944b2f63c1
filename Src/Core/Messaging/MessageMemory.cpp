#include "Core/Messaging/MessageMemory.h"

#include <sanitizer/asan_interface.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

namespace Orvane {
namespace {

constexpr size_t BlockSize = 32 * 1024;  // blocks begin at multiples of it, so that a message finds its own
constexpr size_t Alignment = alignof(std::max_align_t);
constexpr size_t RoundedUp(size_t size) { return (size + Alignment - 1) / Alignment * Alignment; }

struct alignas(Alignment) TBlock {
  // How many messages of the block are in use. The poster's own count is added when he leaves the block.
  std::atomic<int32_t> Open = 0;
};

// Blocks that nobody uses. When there are enough of them, further ones go back to the system.
class TSpareBlocks {
public:
  TSpareBlocks() { FBlocks.reserve(64); }
  void* Take() {
    std::lock_guard lock(FLock);
    if (FBlocks.empty()) return nullptr;
    void* block = FBlocks.back();
    FBlocks.pop_back();
    return block;
  }
  bool Keep(void* block) {
    std::lock_guard lock(FLock);
    if (FBlocks.size() == FBlocks.capacity()) return false;
    FBlocks.push_back(block);
    return true;
  }

private:
  std::mutex FLock;  // guards the list
  std::vector<void*> FBlocks;
};
TSpareBlocks& SpareBlocks() {
  static auto& blocks = *new TSpareBlocks;  // outlives every thread
  return blocks;
}

TBlock* NewBlock(size_t size) {
  void* memory = size == BlockSize ? SpareBlocks().Take() : nullptr;
  if (!memory) memory = std::aligned_alloc(BlockSize, (size + BlockSize - 1) / BlockSize * BlockSize);
  if (!memory) throw std::bad_alloc();
  return new (memory) TBlock;
}

void Drop(TBlock* block, bool isLarge) {
  if (isLarge || !SpareBlocks().Keep(block)) std::free(block);
}

// The block that a thread fills.
class TPosterBlock {
public:
  ~TPosterBlock() { Leave(); }

  void* Take(size_t size) {
    if (!FBlock || FUsed + size > BlockSize) {
      Leave();
      FBlock = NewBlock(BlockSize);
      FUsed = sizeof(TBlock);
    }
    FTaken++;
    return reinterpret_cast<std::byte*>(FBlock) + std::exchange(FUsed, FUsed + size);
  }

private:
  void Leave() {
    const int32_t taken = std::exchange(FTaken, 0);
    TBlock* block = std::exchange(FBlock, nullptr);
    if (block && block->Open.fetch_add(taken) == -taken) Drop(block, false);
  }

  TBlock* FBlock = nullptr;
  size_t FUsed = 0;
  int32_t FTaken = 0;
};
thread_local TPosterBlock posterBlock;

constexpr bool IsLarge(size_t size) { return size > BlockSize / 4; }

}  // namespace

void* TMessageMemory::Take(size_t size) {
  size = RoundedUp(size);
  if (!IsLarge(size)) {
    void* memory = posterBlock.Take(size);
    ASAN_UNPOISON_MEMORY_REGION(memory, size);
    return memory;
  }
  TBlock* block = NewBlock(sizeof(TBlock) + size);  // for itself
  block->Open = 1;
  return block + 1;
}

void TMessageMemory::GiveBack(void* memory, size_t size) {
  size = RoundedUp(size);
  auto* block = reinterpret_cast<TBlock*>(reinterpret_cast<uintptr_t>(memory) & ~(BlockSize - 1));
  // So the address sanitizer finds handlers that have kept a view of a text.
  if (!IsLarge(size)) ASAN_POISON_MEMORY_REGION(memory, size);
  if (block->Open.fetch_sub(1) == 1) Drop(block, IsLarge(size));
}

}  // namespace Orvane
