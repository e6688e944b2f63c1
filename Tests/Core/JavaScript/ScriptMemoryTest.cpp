#include "Core/Scripting/JavaScript/ScriptMemory.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <span>

namespace Orvane {
namespace {

// Blocks filled with a number of their own, so that any overlap shows.
class ScriptMemoryTest : public testing::Test {
protected:
  using Block = std::pair<uint32_t*, size_t>;

  static void Fill(Block block, uint32_t number) { std::fill_n(block.first, block.second, number); }
  static bool Holds(Block block, uint32_t number) {
    std::span content(block.first, block.second);
    return std::ranges::all_of(content, [&](uint32_t each) { return each == number; });
  }
  size_t RandomCount() { return size_t(1) << Random() % 14 | Random() % 64; }

  ScriptMemory Memory{1 << 20};
  std::mt19937 Random{7};
  std::vector<Block> Blocks = std::vector<Block>(400);
};

TEST_F(ScriptMemoryTest, BlocksNeverOverlapAndJoinWhenFreed) {
  int refused = 0;
  for (int step = 0; step < 100'000; step++) {
    uint32_t number = uint32_t(Random() % Blocks.size());
    auto& [memory, count] = Blocks[number];
    ASSERT_TRUE(Holds(Blocks[number], number));
    size_t wanted = RandomCount();
    if (Random() % 3 == 0) {
      Memory.Free(memory);
      memory = nullptr;
      count = 0;
    } else if (auto moved = static_cast<uint32_t*>(Memory.Reallocate(memory, wanted * 4))) {
      ASSERT_TRUE(Holds({moved, std::min(count, wanted)}, number));
      memory = moved;
      count = wanted;
      Fill(Blocks[number], number);
    } else {
      refused++;
    }
  }
  EXPECT_GT(refused, 0);
  for (auto [memory, count] : Blocks) Memory.Free(memory);
  EXPECT_TRUE(Memory.Allocate(1'000'000));
  EXPECT_FALSE(Memory.Allocate(1'000'000));
  EXPECT_FALSE(Memory.Allocate(SIZE_MAX));
}

TEST_F(ScriptMemoryTest, RestoresWhatWasSaved) {
  Block kept{static_cast<uint32_t*>(Memory.Allocate(400)), 100};
  Fill(kept, 1);
  Memory.Save();
  for (int round = 0; round < 3; round++) {
    Fill(kept, 2);
    Memory.Free(kept.first);
    EXPECT_TRUE(Memory.Allocate(1'000'000));
    Memory.Restore();
    EXPECT_TRUE(Holds(kept, 1));
  }
}

}  // namespace
}  // namespace Orvane
