#include "Core/Scripting/JavaScript/ScriptMemory.h"

#include "Runtime/Exceptions.h"

#include <sys/mman.h>
#include <sys/resource.h>

#include <algorithm>
#include <bit>
#include <cstring>
#include <utility>

namespace Orvane {
namespace {

constexpr size_t MemoryPage = 4096;
constexpr size_t Reserve = 256 << 10;
constexpr size_t KeptWhenIdle = 1 << 20;  // giving memory back and taking it again costs more than it saves

size_t ToPages(size_t size) { return (size + MemoryPage - 1) / MemoryPage * MemoryPage; }

// A script reserves addresses for all the memory that it may take. Where the process has few of them (`ulimit -v`), it
// leaves most to others.
size_t AddressesForScript() {
  rlimit addresses{};
  getrlimit(RLIMIT_AS, &addresses);
  return std::max(size_t(addresses.rlim_cur) / 8, size_t(256) << 20);
}

// Up to 32 units each size has a list of its own; above, each doubling is cut into eight.
int ListOf(uint32_t size) {
  if (size < 32) return int(size);
  int doublings = std::bit_width(size) - 6;
  return 32 + doublings * 8 + int(size >> (doublings + 2)) - 8;
}

// The first list all of whose blocks are large enough.
int ListThatFits(uint32_t size) {
  if (size < 32) return int(size);
  uint32_t step = 1u << (std::bit_width(size) - 4);
  return ListOf(size + step - 1);
}

}  // namespace

ScriptMemory::ScriptMemory(size_t limit)
    : FReserveEnd(uint32_t(
          (std::clamp(std::min(limit, AddressesForScript()), sizeof(State), size_t(4) << 30) + Reserve) / Unit)),
      FLimit(FReserveEnd - Reserve / Unit) {
  void* region = mmap(nullptr, ToPages(size_t(FReserveEnd) * Unit), PROT_NONE,
                      MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE, -1, 0);
  if (region == MAP_FAILED) RaiseLastOSError(u"Memory for scripts");
  FRegion = static_cast<std::byte*>(region);
  if (!MakeWritable(sizeof(State) / Unit)) RaiseLastOSError(u"Memory for scripts");
  Now().End = uint32_t(sizeof(State) / Unit);
}

ScriptMemory::~ScriptMemory() { munmap(FRegion, ToPages(size_t(FReserveEnd) * Unit)); }

// Memory that no script has needed yet can't be written: a system that promises no more memory than it has
// (vm.overcommit_memory=2) counts all that can.
bool ScriptMemory::MakeWritable(uint32_t end) {
  if (end <= FWritableEnd) return true;
  end = std::min(2 * end, FReserveEnd);
  if (mprotect(FRegion, ToPages(size_t(end) * Unit), PROT_READ | PROT_WRITE) != 0) return false;
  FWritableEnd = end;
  return true;
}

uint32_t ScriptMemory::PlaceOf(const void* memory) const {
  return uint32_t((static_cast<const std::byte*>(memory) - FRegion) / Unit) - HeadSize;
}

// A size beyond the limit becomes one that no memory has, so that the allocation fails.
uint32_t ScriptMemory::UnitsFor(size_t size) const {
  size_t units = std::min(size, size_t(FLimit) * Unit) / Unit + (size % Unit != 0) + HeadSize;
  return std::max(uint32_t(units), MinSize);
}

void* ScriptMemory::Allocate(size_t size) {
  uint32_t units = UnitsFor(size);
  uint32_t place = FindFree(units);
  if (place) {
    RemoveFromList(place);
    At(place).IsFree = false;
    Shrink(place, units);
  } else {
    place = Append(units);
  }
  return place ? FRegion + size_t(place + HeadSize) * Unit : nullptr;
}

void* ScriptMemory::AllocateBeyondLimit(size_t size) {
  uint32_t limit = std::exchange(FLimit, FReserveEnd);
  void* memory = Allocate(size);
  FLimit = limit;
  return memory;
}

void* ScriptMemory::Reallocate(void* memory, size_t size) {
  if (!memory) return Allocate(size);
  uint32_t place = PlaceOf(memory), units = UnitsFor(size);
  if (At(place).Size >= units) return Shrink(place, units), memory;
  if (Grow(place, units)) return memory;
  void* moved = Allocate(size);
  if (!moved) return nullptr;
  std::memcpy(moved, memory, size_t(At(place).Size - HeadSize) * Unit);
  Free(memory);
  return moved;
}

void ScriptMemory::Free(void* memory) {
  if (!memory) return;
  uint32_t place = PlaceOf(memory);
  if (At(place).IsWatched) OnFreed(memory);
  Release(place);
}

void ScriptMemory::Watch(void* memory) { At(PlaceOf(memory)).IsWatched = true; }

void ScriptMemory::Save() { FSaved.assign(FRegion, FRegion + size_t(Now().End) * Unit); }

void ScriptMemory::Restore() {
  size_t kept = ToPages(std::max(FSaved.size(), KeptWhenIdle)), used = ToPages(size_t(FHighest) * Unit);
  if (used > kept) madvise(FRegion + kept, used - kept, MADV_DONTNEED);
  std::memcpy(FRegion, FSaved.data(), FSaved.size());
  FHighest = Now().End;
}

void ScriptMemory::SetSizeBefore(uint32_t place, uint32_t size) {
  if (place == Now().End) Now().LastSize = size;
  else At(place).SizeBefore = size;
}

uint32_t ScriptMemory::FindFree(uint32_t size) const {
  int list = ListThatFits(size);
  uint64_t lists = Now().HasFree[list / 64] >> (list % 64) << (list % 64);
  for (int word = list / 64;; lists = Now().HasFree[word]) {
    if (lists) return Now().Free[word * 64 + std::countr_zero(lists)];
    if (++word == ListCount / 64) return 0;
  }
}

uint32_t ScriptMemory::Append(uint32_t size) {
  State& now = Now();
  if (now.End + size > FLimit || !MakeWritable(now.End + size)) return 0;
  uint32_t place = now.End;
  At(place) = {.Size = size, .IsFree = false, .IsWatched = false, .SizeBefore = now.LastSize};
  now.End += size;
  now.LastSize = size;
  FHighest = std::max(FHighest, now.End);
  return place;
}

void ScriptMemory::AddToList(uint32_t place) {
  Block& block = At(place);
  int list = ListOf(block.Size);
  uint32_t& first = Now().Free[list];
  block.NextFree = first;
  block.PreviousFree = 0;
  if (first) At(first).PreviousFree = place;
  first = place;
  Now().HasFree[list / 64] |= uint64_t(1) << (list % 64);
}

void ScriptMemory::RemoveFromList(uint32_t place) {
  Block& block = At(place);
  int list = ListOf(block.Size);
  if (block.NextFree) At(block.NextFree).PreviousFree = block.PreviousFree;
  if (block.PreviousFree) At(block.PreviousFree).NextFree = block.NextFree;
  else Now().Free[list] = block.NextFree;
  if (!Now().Free[list]) Now().HasFree[list / 64] &= ~(uint64_t(1) << (list % 64));
}

// Joined with free neighbours, so that no two free blocks ever lie side by side.
void ScriptMemory::Release(uint32_t place) {
  uint32_t size = At(place).Size, next = place + size, before = At(place).SizeBefore;
  if (next != Now().End && At(next).IsFree) {
    RemoveFromList(next);
    size += At(next).Size;
  }
  if (before && At(place - before).IsFree) {
    place -= before;
    RemoveFromList(place);
    size += before;
  }
  if (place + size == Now().End) {
    Now().LastSize = At(place).SizeBefore;
    Now().End = place;
    return;
  }
  At(place).Size = size;
  At(place).IsFree = true;
  At(place).IsWatched = false;
  SetSizeBefore(place + size, size);
  AddToList(place);
}

void ScriptMemory::Shrink(uint32_t place, uint32_t size) {
  uint32_t rest = At(place).Size - size;
  if (rest < MinSize) return;
  At(place).Size = size;
  At(place + size) = {.Size = rest, .IsFree = false, .IsWatched = false, .SizeBefore = size};
  SetSizeBefore(place + size + rest, rest);
  Release(place + size);
}

// Into the free block behind it, or into the memory behind the last one.
bool ScriptMemory::Grow(uint32_t place, uint32_t size) {
  uint32_t taken = At(place).Size, next = place + taken;
  if (next == Now().End) {
    if (!Append(std::max(size - taken, MinSize))) return false;
  } else {
    if (!At(next).IsFree || taken + At(next).Size < size) return false;
    RemoveFromList(next);
  }
  taken += At(next).Size;
  At(place).Size = taken;
  SetSizeBefore(place + taken, taken);
  Shrink(place, size);
  return true;
}

}  // namespace Orvane
