#pragma once

#include <cstddef>

namespace Orvane {

// Memory for messages, which one thread posts and another drops. Each poster fills blocks of its own without a
// lock; a block comes back whole, for any poster, once all that was in it is dropped.
namespace TMessageMemory {
void* Take(size_t size);
void GiveBack(void* memory, size_t size);
}  // namespace TMessageMemory

}  // namespace Orvane
