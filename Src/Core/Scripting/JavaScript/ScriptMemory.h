#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <vector>

namespace Orvane {

// The memory of one interpreter: a region of its own, with a limit. All of its state lies within the region, so
// that an interpreter can be put back to an earlier moment by copying bytes.
class ScriptMemory {
public:
  explicit ScriptMemory(size_t limit);
  ~ScriptMemory();
  ScriptMemory(const ScriptMemory&) = delete;
  ScriptMemory& operator=(const ScriptMemory&) = delete;

  // As the C library does it: nothing when memory has run out, and then all is as it was.
  void* Allocate(size_t size);
  void* AllocateBeyondLimit(size_t size);  // from a small reserve, for what puts an end to the need
  void* Reallocate(void* memory, size_t size);
  void Free(void* memory);

  // Has `OnFreed` called when this memory is freed. It must not come back to this object.
  void Watch(void* memory);
  std::function<void(void*)> OnFreed;

  void Save();
  void Restore();  // as it was at Save; nobody is told of what goes

private:
  // Sizes and places are counted in units of 8 bytes. Behind its head a free block has its neighbours in the list
  // of free blocks of about that size.
  struct Block {
    uint32_t Size : 30;  // with the head
    uint32_t IsFree : 1;
    uint32_t IsWatched : 1;
    uint32_t SizeBefore;  // of the block before it in memory
    uint32_t NextFree, PreviousFree;
  };
  static constexpr uint32_t Unit = 8, HeadSize = 1, MinSize = 2;
  static constexpr int ListCount = 256;
  struct State {
    uint64_t HasFree[ListCount / 64];  // a bit for each list that isn't empty
    uint32_t Free[ListCount];          // the first block of each list
    uint32_t End, LastSize;            // what lies behind has never been used, or is free again
  };

  State& Now() const { return *reinterpret_cast<State*>(FRegion); }
  Block& At(uint32_t place) const { return *reinterpret_cast<Block*>(FRegion + size_t(place) * Unit); }
  bool MakeWritable(uint32_t end);
  uint32_t PlaceOf(const void* memory) const;
  uint32_t UnitsFor(size_t size) const;
  void SetSizeBefore(uint32_t place, uint32_t size);
  uint32_t FindFree(uint32_t size) const;
  uint32_t Append(uint32_t size);
  void AddToList(uint32_t place);
  void RemoveFromList(uint32_t place);
  void Release(uint32_t place);
  void Shrink(uint32_t place, uint32_t size);
  bool Grow(uint32_t place, uint32_t size);

  std::byte* FRegion;
  const uint32_t FReserveEnd;
  uint32_t FLimit, FWritableEnd = 0;
  uint32_t FHighest = 0;  // the farthest that has been used since memory was last given back
  std::vector<std::byte> FSaved;
};

}  // namespace Orvane
