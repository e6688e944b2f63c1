#include "PythonObjects.h"

#include <malloc.h>

namespace Orvane::Python {
namespace {

// The memory of the script that this thread runs, in bytes. A limit of 0 is none.
thread_local int64_t Taken = 0, Limit = 0;

// Python's own allocators: for single blocks, and for the arenas that hold small objects.
PyMemAllocatorEx Blocks;
PyObjectArenaAllocator Arenas;

bool MayTake(int64_t size) { return Limit == 0 || Taken + size <= Limit; }
int64_t SizeOf(void* block) { return int64_t(malloc_usable_size(block)); }
void* Count(void* block) {
  Taken += SizeOf(block);
  return block;
}

void* Allocate(void* context, size_t size) {
  return MayTake(int64_t(size)) ? Count(Blocks.malloc(context, size)) : nullptr;
}
void* AllocateCleared(void* context, size_t count, size_t size) {
  return MayTake(int64_t(count * size)) ? Count(Blocks.calloc(context, count, size)) : nullptr;
}
void* Reallocate(void* context, void* block, size_t size) {
  const int64_t before = SizeOf(block);
  if (!MayTake(int64_t(size) - before)) return nullptr;
  void* moved = Blocks.realloc(context, block, size);
  return moved ? Taken -= before, Count(moved) : nullptr;
}
void Free(void* context, void* block) {
  Taken -= SizeOf(block);
  Blocks.free(context, block);
}

void* AllocateArena(void* context, size_t size) {
  void* arena = MayTake(int64_t(size)) ? Arenas.alloc(context, size) : nullptr;
  if (arena) Taken += int64_t(size);
  return arena;
}
void FreeArena(void* context, void* arena, size_t size) {
  Taken -= int64_t(size);
  Arenas.free(context, arena, size);
}

}  // namespace

void CountMemory() {
  PyMem_GetAllocator(PYMEM_DOMAIN_RAW, &Blocks);
  PyMemAllocatorEx blocks{Blocks.ctx, Allocate, AllocateCleared, Reallocate, Free};
  PyMem_SetAllocator(PYMEM_DOMAIN_RAW, &blocks);
  PyObject_GetArenaAllocator(&Arenas);
  PyObjectArenaAllocator arenas{Arenas.ctx, AllocateArena, FreeArena};
  PyObject_SetArenaAllocator(&arenas);
}

MemoryLimit::MemoryLimit(size_t bytes)
    : FOuterTaken(std::exchange(Taken, 0)), FOuterLimit(std::exchange(Limit, int64_t(bytes))) {}

MemoryLimit::~MemoryLimit() {
  Taken += FOuterTaken;
  Limit = FOuterLimit;
}

}  // namespace Orvane::Python
